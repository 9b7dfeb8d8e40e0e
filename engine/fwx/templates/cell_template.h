#pragma once
// A cell as it is compared with prototypes: 12 x 12 pixels, whatever its size was.
#include <array>
#include <bit>
#include <optional>

#include "engine/fwx/ink_rows.h"

namespace tevk {

constexpr int kTemplateSide = 12;
constexpr int kTemplatePixels = kTemplateSide * kTemplateSide;
constexpr int kTemplateBlocks = kTemplatePixels / 16;

/// In blocks of 4 x 4 pixels, row by row, the top left pixel of a block highest. A word holds four blocks, the first
/// one highest.
struct FWX_TEMPLATE {
  uint16_t block(int index) const { return static_cast<uint16_t>(words[index / 4] >> shift(index)); }
  void set_block(int index, uint16_t bits) {
    words[index / 4] = (words[index / 4] & ~(uint64_t{0xFFFF} << shift(index))) | uint64_t{bits} << shift(index);
  }
  bool operator==(const FWX_TEMPLATE&) const = default;

  std::array<uint64_t, 3> words{};

 private:
  static constexpr int shift(int index) { return 48 - index % 4 * 16; }
};

/// A byte to a pixel, row by row, 0 for white.
using FWX_TEMPLATE_PIXELS = std::array<uint8_t, kTemplatePixels>;
FWX_TEMPLATE fwx_template_pack(const FWX_TEMPLATE_PIXELS& pixels);
FWX_TEMPLATE_PIXELS fwx_template_unpack(const FWX_TEMPLATE& packed);

constexpr int kSizeClasses = 16;

struct FWX_CELL_TEMPLATE {
  FWX_TEMPLATE bits;
  int aspect = 0;  // width to height, 128 for a square, at most 255

  int size_class() const { return aspect * kSizeClasses / 256; }
};
/// None for bars that are too long for a character. Narrow cells may be set upright first.
std::optional<FWX_CELL_TEMPLATE> fwx_cell_template_prepare(const FwxInkRows& ink, bool deslant = false);

/// Pixels that differ; those that touch within a block count more.
inline int fwx_template_distance(const FWX_TEMPLATE& a, const FWX_TEMPLATE& b) {
  constexpr uint64_t kNotLeftmost = 0x7777'7777'7777'7777;
  constexpr uint64_t kNotTop = 0x0FFF'0FFF'0FFF'0FFF;
  int distance = 0;
  for (std::size_t i = 0; i < a.words.size(); ++i) {
    const uint64_t differing = a.words[i] ^ b.words[i];
    distance += std::popcount(differing) + std::popcount((differing & kNotLeftmost) << 1 & differing) +
                std::popcount((differing & kNotTop) << 4 & differing);
  }
  return distance;
}

}  // namespace tevk
