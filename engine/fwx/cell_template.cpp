#include "engine/fwx/cell_template.h"

#include <algorithm>

namespace tevk {
namespace {

constexpr int kTallestBar = 16;  // times its width
constexpr int kWidestBar = 18;   // times its height

constexpr int block_of(int x, int y) { return y / 4 * 3 + x / 4; }
constexpr int bit_of(int x, int y) { return 15 - (y % 4 * 4 + x % 4); }

}  // namespace

FWX_TEMPLATE fwx_template_pack(const FWX_TEMPLATE_PIXELS& pixels) {
  std::array<uint16_t, kTemplateBlocks> blocks{};
  for (int y = 0; y < kTemplateSide; ++y) {
    for (int x = 0; x < kTemplateSide; ++x) {
      if (pixels[y * kTemplateSide + x] != 0) blocks[block_of(x, y)] |= 1 << bit_of(x, y);
    }
  }
  FWX_TEMPLATE packed;
  for (int i = 0; i < kTemplateBlocks; ++i) packed.set_block(i, blocks[i]);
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

std::optional<FWX_CELL_TEMPLATE> fwx_cell_template_prepare(const FWX_BITMAP& bitmap) {
  if (bitmap.empty()) return {};
  if (bitmap.height > kTallestBar * bitmap.width || bitmap.width > kWidestBar * bitmap.height) return {};
  const FWX_BITMAP scaled = fwx_bitmap_scale(bitmap, kTemplateSide, kTemplateSide);
  FWX_TEMPLATE_PIXELS pixels{};
  std::ranges::copy(scaled.pixels, pixels.begin());
  return FWX_CELL_TEMPLATE{.bits = fwx_template_pack(pixels),
                           .aspect = std::min(128 * bitmap.width / bitmap.height, 255)};
}

}  // namespace tevk
