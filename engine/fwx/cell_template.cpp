/*
 * Packs a cell's ink into a small square template of 16-bit blocks, and unpacks it again. Ink is
 * scaled to the square whatever its shape, so the aspect is kept beside the bits. Packing from
 * pixels and from scaled ink both go through set_row, and so share one bit layout.
 */
#include "engine/fwx/cell_template.h"

#include <algorithm>

#include "engine/fwx/ink_scaling.h"

namespace tevk {
namespace {

constexpr int kTallestBar = 16;  // times its width
constexpr int kWidestBar = 18;   // times its height

// Blocks of four by four pixels, three to a row, the upper left pixel in the highest bit. Pixel
// (5, 6) is in block 4, bit 6.
constexpr int block_of(int x, int y) { return y / 4 * 3 + x / 4; }
constexpr int bit_of(int x, int y) { return 15 - (y % 4 * 4 + x % 4); }

/// Puts a row in, its first pixel in the lowest bit.
void set_row(FWX_TEMPLATE& bits, int y, unsigned pixels) {
  constexpr std::array<uint8_t, 16> kReversed{0, 8, 4, 12, 2, 10, 6, 14, 1, 9, 5, 13, 3, 11, 7, 15};
  for (int x = 0; x < kTemplateSide; x += 4) {
    const int block = block_of(x, y);
    // Blocks run the other way from the row, so each four pixels are mirrored. Bits are only
    // added, so the template has to start out clear.
    bits.set_block(block, bits.block(block) | kReversed[pixels >> x & 0xF] << bit_of(3, y));
  }
}

}  // namespace

FWX_TEMPLATE fwx_template_pack(const FWX_TEMPLATE_PIXELS& pixels) {
  FWX_TEMPLATE packed;
  for (int y = 0; y < kTemplateSide; ++y) {
    unsigned row = 0;
    for (int x = 0; x < kTemplateSide; ++x) row |= (pixels[y * kTemplateSide + x] != 0 ? 1U : 0U) << x;
    set_row(packed, y, row);
  }
  return packed;
}

FWX_TEMPLATE_PIXELS fwx_template_unpack(const FWX_TEMPLATE& packed) {
  FWX_TEMPLATE_PIXELS pixels{};
  for (int y = 0; y < kTemplateSide; ++y) {
    for (int x = 0; x < kTemplateSide; ++x) {
      pixels[y * kTemplateSide + x] = packed.block(block_of(x, y)) >> bit_of(x, y) & 1;
    }
  }
  return pixels;
}

std::optional<FWX_CELL_TEMPLATE> fwx_cell_template_prepare(const FwxInkRows& ink) {
  if (ink.empty()) return {};
  if (ink.height() > kTallestBar * ink.width() || ink.width() > kWidestBar * ink.height()) return {};
  const FwxInkRows scaled = fwx_ink_scale(ink, kTemplateSide, kTemplateSide);
  // A square gives 128 and 30 by 20 gives 192; from about twice as wide as high it stays at 255.
  FWX_CELL_TEMPLATE cell{.bits = {}, .aspect = std::min(128 * ink.width() / ink.height(), 255)};
  // Ink rows hold column 0 in bit 1, while set_row wants it in bit 0.
  for (int y = 0; y < kTemplateSide; ++y) set_row(cell.bits, y, static_cast<unsigned>(*scaled.row(y) >> 1));
  return cell;
}

}  // namespace tevk
