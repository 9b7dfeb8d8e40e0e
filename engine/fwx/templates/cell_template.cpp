/*
 * Shrinks a cell's ink to a 12 x 12 template and converts templates from and to one byte per
 * pixel. Packing goes through rows with the first pixel lowest, while a block has it highest, so
 * each group of four bits is reversed on the way.
 */
#include "engine/fwx/templates/cell_template.h"

#include <algorithm>

#include "engine/fwx/ink_scaling.h"

namespace tevk {
namespace {

constexpr int kTallestBar = 16;  // times its width
constexpr int kWidestBar = 18;   // times its height
constexpr int kNarrow = 48;      // an aspect

// Pixel (5, 2) is in block 1, at bit 15 - (2 * 4 + 1) = 6.
constexpr int block_of(int x, int y) { return y / 4 * 3 + x / 4; }
constexpr int bit_of(int x, int y) { return 15 - (y % 4 * 4 + x % 4); }

/// The first pixel of a row in the lowest bit.
using Rows = std::array<unsigned, kTemplateSide>;

FWX_TEMPLATE pack(const Rows& rows) {
  constexpr std::array<uint8_t, 16> kReversed{0, 8, 4, 12, 2, 10, 6, 14, 1, 9, 5, 13, 3, 11, 7, 15};
  FWX_TEMPLATE packed;
  for (int top = 0; top < kTemplateSide; top += 4) {
    for (int left = 0; left < kTemplateSide; left += 4) {
      unsigned pixels = 0;
      for (int y = top; y < top + 4; ++y) pixels = pixels << 4 | kReversed[rows[y] >> left & 0xF];
      packed.set_block(block_of(left, top), static_cast<uint16_t>(pixels));
    }
  }
  return packed;
}

}  // namespace

FWX_TEMPLATE fwx_template_pack(const FWX_TEMPLATE_PIXELS& pixels) {
  Rows rows{};
  for (int i = 0; i < kTemplatePixels; ++i) {
    if (pixels[i] != 0) rows[i / kTemplateSide] |= 1U << i % kTemplateSide;
  }
  return pack(rows);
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

std::optional<FWX_CELL_TEMPLATE> fwx_cell_template_prepare(const FwxInkRows& ink, bool deslant) {
  if (ink.empty()) return {};
  if (ink.height() > kTallestBar * ink.width() || ink.width() > kWidestBar * ink.height()) return {};
  // Width 30 and height 40 give 96. The cap keeps size_class() at 15 or less.
  const int aspect = std::min(128 * ink.width() / ink.height(), 255);
  if (deslant && aspect <= kNarrow) {
    // The inner call has deslant off, so it goes no deeper; the slanted cell's own aspect then
    // replaces the upright one's.
    auto upright = fwx_cell_template_prepare(fwx_bitmap_deslant(ink.bitmap()));
    if (upright) upright->aspect = aspect;
    return upright;
  }
  const FwxInkRows scaled = fwx_ink_scale(ink, kTemplateSide, kTemplateSide);
  Rows rows;
  // Bit 0 of a scaled row lies before its first pixel; the shift brings that pixel to the lowest
  // bit, as pack() expects.
  for (int y = 0; y < kTemplateSide; ++y) rows[y] = static_cast<unsigned>(*scaled.row(y) >> 1);
  return FWX_CELL_TEMPLATE{.bits = pack(rows), .aspect = aspect};
}

}  // namespace tevk
