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

TEST(BitImageTest, ChargesThickDifferencesMoreThanThinOnes) {
  const BIT_IMAGE blank = with_ink({});
  const struct {
    tagRECT ink;
    int cost;
  } cases[] = {{{}, 0}, {{8, 0, 9, 30}, 30}, {{8, 3, 10, 5}, 2 + 2 + 4}, {{5, 3, 13, 5}, 8 + 8 + 255}};
  for (const auto& [ink, cost] : cases) {
    const BIT_IMAGE marked = with_ink(ink);
    EXPECT_EQ(kBudget - bitimg_difference(blank, 0, marked, kBudget), cost);
    EXPECT_EQ(kBudget - bitimg_difference(marked, 0, blank, kBudget), cost);
  }
}

TEST(BitImageTest, MasksHoldWhatSamplesHaveInCommon) {
  BIT_IMAGE ink, paper;
  const auto merge = [&](const BIT_IMAGE& sample, int shift) {
    bitimg_merge_ink(ink, shift, sample);
    bitimg_merge_paper(paper, shift, sample);
  };
  merge(with_ink({10, 10, 20, 20}), 0);
  merge(with_ink({12, 13, 22, 23}), 3);
  EXPECT_EQ(bitimg_count(ink), 8 * 10);

  const auto cost = [&](const tagRECT& rect) {
    const BIT_IMAGE sample = with_ink(rect);
    return kBudget - bitimg_extra_ink(paper, 0, sample, bitimg_missing_ink(ink, 0, sample, kBudget));
  };
  EXPECT_EQ(cost({10, 10, 20, 20}), 0) << "either sample fits";
  EXPECT_EQ(cost({12, 10, 22, 20}), 0);
  EXPECT_EQ(cost({12, 10, 23, 20}), 10) << "a column of ink on paper";
  EXPECT_EQ(cost({13, 10, 20, 20}), 10) << "a column of ink is missing";
}

}  // namespace
}  // namespace tevk
