#include "engine/fwx/templates/template_tests.h"

namespace tevk {
namespace {

constexpr int kFirstBarRow = 4;
constexpr int kBarRows = 6;

/// Four pixels of a row, the leftmost highest.
int nibble(const FWX_TEMPLATE& bits, int row, int column) {
  return bits.block(row / 4 * 3 + column) >> (12 - row % 4 * 4) & 0xF;
}

/// Where the ink of a row begins, from 1; 6 when the first 5 pixels are white.
int left_edge(const FWX_TEMPLATE& bits, int row) {
  const uint32_t pixels = nibble(bits, row, 0) << 1 | nibble(bits, row, 1) >> 3;
  return std::countl_zero(pixels << 27 | 1U << 26) + 1;
}

/// Whether the first eight pixels of a row hold at most one stroke, within one half.
bool has_single_stroke(const FWX_TEMPLATE& bits, int row) {
  const auto is_gapless = [](int pixels) {
    const int stroke = pixels == 0 ? 0 : pixels >> std::countr_zero(static_cast<unsigned>(pixels));
    return (stroke & (stroke + 1)) == 0;
  };
  const int first = nibble(bits, row, 0), second = nibble(bits, row, 1);
  return (first == 0 || second == 0) && is_gapless(first | second);
}

}  // namespace

bool fwx_has_yen_bars(const FWX_TEMPLATE& bits) {
  for (int row = kFirstBarRow; row + 1 < kFirstBarRow + kBarRows; ++row) {
    if (left_edge(bits, row + 1) < left_edge(bits, row) - 1) return true;
  }
  return false;
}

bool fwx_has_top_of_one(const FWX_TEMPLATE& bits) {
  return has_single_stroke(bits, 1) && (has_single_stroke(bits, 2) || has_single_stroke(bits, 3));
}

}  // namespace tevk
