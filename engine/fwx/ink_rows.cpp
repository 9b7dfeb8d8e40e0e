#include "engine/fwx/ink_rows.h"

#include <algorithm>
#include <cstring>

namespace tevk {
namespace {

constexpr int kAtOnce = 8;

/// Eight pixels in eight bits, the first one lowest.
uint64_t pack(uint64_t pixels) { return pixels * 0x0102'0408'1020'4080 >> 56; }

}  // namespace

FwxInkRows::FwxInkRows(const FWX_BITMAP& bitmap)
    : width_(bitmap.width),
      height_(bitmap.height),
      words_per_row_((bitmap.width + 2 + 63) / 64),
      words_(static_cast<std::size_t>(height_ + 2) * words_per_row_ + 1) {
  const uint8_t* const end = bitmap.pixels.data() + bitmap.pixels.size();
  for (int y = 0; y < height_; ++y) {
    const uint8_t* pixels = bitmap.row(y);
    uint64_t* words = row(y);
    for (int x = 0; x < width_; x += kAtOnce) {
      const int rest = std::min(width_ - x, kAtOnce);
      uint64_t bytes = 0;
      std::memcpy(&bytes, pixels + x, end - pixels - x >= kAtOnce ? kAtOnce : rest);
      const uint64_t bits = pack(bytes) & ((1 << rest) - 1);
      const int at = x + 1;
      words[at / 64] |= bits << (at % 64);
      if (at % 64 > 64 - kAtOnce) words[at / 64 + 1] |= bits >> (64 - at % 64);
    }
  }
}

}  // namespace tevk
