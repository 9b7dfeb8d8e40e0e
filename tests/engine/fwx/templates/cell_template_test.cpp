/*
 * Covers how a cell becomes a 12 by 12 template and how two templates are compared. Packing must
 * be reversible, the distance must weigh neighbouring differences, overlong bars must be refused,
 * and scaling must keep the shape while the aspect records the original proportions.
 */
#include "engine/fwx/templates/cell_template.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tevk {
namespace {

FWX_BITMAP filled(int width, int height) {
  FWX_BITMAP bitmap(width, height);
  std::ranges::fill(bitmap.pixels, 1);
  return bitmap;
}

TEST(CellTemplate, PacksPixelsInBlocksThatUnpackAgain) {
  FWX_TEMPLATE_PIXELS pixels{};
  // A block is 4 by 4 pixels, its first pixel in the highest bit and its last in the lowest, hence
  // 0x8001.
  pixels[0] = pixels[3 * 12 + 3] = 1;  // the corners of the first block
  pixels[4 * 12 + 4] = 1;              // the middle block begins
  pixels[11 * 12 + 11] = 1;            // the last block ends
  const FWX_TEMPLATE packed = fwx_template_pack(pixels);
  EXPECT_EQ(packed.block(0), 0x8001);
  EXPECT_EQ(packed.block(4), 0x8000);
  EXPECT_EQ(packed.block(8), 0x0001);
  EXPECT_EQ(fwx_template_unpack(packed), pixels);
}

TEST(CellTemplate, DifferencesThatTouchWithinABlockCountMore) {
  const struct {
    uint16_t block;
    // Each differing pixel counts 1, and each pair side by side or one above the other 1 more:
    // 0xCC00 is a 2 by 2 square, 4 + 4 = 8, and a full block 16 + 24 = 40. The bits of 0x1800 are
    // neighbours in the number but lie at opposite ends of two rows.
    int distance;
  } cases[] = {{0, 0}, {0x8000, 1}, {0xC000, 3}, {0x8800, 3}, {0xCC00, 8}, {0x1800, 2}, {0xFFFF, 40}};
  for (const auto& [block, distance] : cases) {
    FWX_TEMPLATE other;
    other.set_block(5, block);
    EXPECT_EQ(fwx_template_distance({}, other), distance) << std::hex << block;
  }
}

TEST(CellTemplate, RefusesLongBars) {
  EXPECT_TRUE(fwx_cell_template_prepare(filled(2, 32)));
  EXPECT_FALSE(fwx_cell_template_prepare(filled(2, 33)));
  EXPECT_TRUE(fwx_cell_template_prepare(filled(36, 2)));
  EXPECT_FALSE(fwx_cell_template_prepare(filled(37, 2)));
  EXPECT_FALSE(fwx_cell_template_prepare({}));
}

TEST(CellTemplate, KeepsTheShapeWhateverItsSize) {
  const auto corner = [](int width, int height) {  // an L whose strokes take a quarter of the sides
    FWX_BITMAP bitmap(width, height);
    for (int y = 0; y < height; ++y) {
      // Both sizes divide evenly: strokes of 3 of 12, and of 6 of 24 and 15 of 60. So the
      // templates can be equal bit by bit.
      for (int x = 0; x < width; ++x) bitmap.row(y)[x] = 4 * x < width || 4 * y >= 3 * height;
    }
    return fwx_cell_template_prepare(bitmap);
  };
  const auto plain = corner(12, 12);
  const auto tall = corner(24, 60);
  ASSERT_TRUE(plain && tall);
  EXPECT_EQ(plain->bits, tall->bits);
  EXPECT_EQ(plain->aspect, 128);
  // 128 * 24 / 60 is 51.2, cut to 51.
  EXPECT_EQ(tall->aspect, 51);
}

}  // namespace
}  // namespace tevk
