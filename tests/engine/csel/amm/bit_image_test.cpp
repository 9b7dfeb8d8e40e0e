/*
 * Checks how far two bit images, or a mask merged from samples and an image, differ when laid on
 * each other at their anchors. The cost has two parts: one for each differing pixel, and a bulk
 * part for differences more than a pixel thick. Expected numbers are counted from the rectangles,
 * whose right and bottom edges are exclusive.
 */
#include "engine/csel/amm/bit_image.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

constexpr int kBudget = 1000;

/// The image of some ink; columns 5 to 12 make a byte of it.
BIT_IMAGE with_ink(const tagRECT& ink) {
  CImage image(40, 30, 1);
  image.SetRect(ink);
  return bitimg_from_pixels(PIXELS(&image), {20, 15});
}

int difference(const BIT_IMAGE& first, int shift, const BIT_IMAGE& second) {
  const MISFIT misfit = bitimg_misfit(first, shift, second);
  return misfit.pixels() + bitimg_misfit_bulk(first, shift, second, misfit, kBudget);
}

TEST(BitImageTest, ChargesThickDifferencesMoreThanThinOnes) {
  const BIT_IMAGE blank = with_ink({});
  const struct {
    tagRECT ink;
    int cost;
  } cases[] = {{{}, 0}, {{8, 0, 9, 30}, 30}, {{8, 3, 10, 5}, 2 + 2 + 4}, {{5, 3, 13, 5}, 8 + 8 + 255}};
  for (const auto& [ink, cost] : cases) {
    const BIT_IMAGE marked = with_ink(ink);
    EXPECT_EQ(difference(blank, 0, marked), cost);
    EXPECT_EQ(difference(marked, 0, blank), cost);
  }
}

TEST(BitImageTest, LaysImagesOnEachOtherAtTheirAnchors) {
  const BIT_IMAGE high = with_ink({3, 2, 30, 12});
  CImage image(27, 10, 1);
  image.SetRect();
  // The ink of high starts at column 3, row 2, so its anchor (20, 15) is (17, 13) counted from the
  // corner of the ink.
  const BIT_IMAGE cropped = bitimg_from_pixels(PIXELS(&image), {17, 13});
  EXPECT_EQ(difference(high, 0, cropped), 0) << "the anchor lies below the image";
  // One row off, the 27 pixels of the top row and the 27 of the bottom row have no counterpart.
  EXPECT_EQ(bitimg_misfit(high, 1, cropped).pixels(), 2 * 27);
  EXPECT_EQ(bitimg_least_misfit(high, 1, cropped), 2 * 27);
  EXPECT_EQ(difference(high, 1, with_ink({3, 3, 30, 13})), 0) << "one row higher";
}

TEST(BitImageTest, MasksHoldWhatSamplesHaveInCommon) {
  BIT_MASKS masks;
  bitimg_merge(masks, 0, with_ink({10, 10, 20, 20}));
  // Moved up by 3, this sample covers columns 12 to 21 and rows 10 to 19, so the two share 8
  // columns of 10 rows.
  bitimg_merge(masks, 3, with_ink({12, 13, 22, 23}));
  EXPECT_EQ(masks.ink.ink_count(), 8 * 10);

  const auto cost = [&](const tagRECT& rect) {
    const BIT_IMAGE sample = with_ink(rect);
    const MISFIT misfit = bitimg_misfit(masks, 0, sample);
    EXPECT_LE(bitimg_least_misfit(masks, 0, sample), misfit.pixels());
    return misfit.pixels() + bitimg_misfit_bulk(masks, 0, sample, misfit, kBudget);
  };
  EXPECT_EQ(cost({10, 10, 20, 20}), 0) << "either sample fits";
  EXPECT_EQ(cost({12, 10, 22, 20}), 0);
  EXPECT_EQ(cost({12, 10, 23, 20}), 10) << "a column of ink on paper";
  EXPECT_EQ(cost({13, 10, 20, 20}), 10) << "a column of ink is missing";
  EXPECT_EQ(cost({12, 10, 20, 24}), 4 * 8 + 3 * 128) << "rows of ink below, seven pixels of them in one byte";
}

}  // namespace
}  // namespace tevk
