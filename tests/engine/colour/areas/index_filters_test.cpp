/*
 * Compares single pixels of a small filtered image with values worked out by hand.
 */
#include "engine/colour/areas/index_filters.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tevk {
namespace {

TEST(IndexFilters, LookAtTheNeighboursOfEachPixel) {
  CImage image(6, 6, 8);
  std::ranges::fill(image.data(), 90);
  image.row(2)[2] = 10;
  const CImage least = min_filter3x3(image), steps = laplace_filter4(image);
  EXPECT_EQ(least.GetPixel(3, 3), 10u);
  EXPECT_EQ(least.GetPixel(4, 4), 90u);
  EXPECT_EQ(least.GetPixel(5, 5), 0u);
  // Four neighbours, each 80 higher, add up to 320, which eight bits keep as 64.
  EXPECT_EQ(steps.GetPixel(2, 2), 320u % 256);
  EXPECT_EQ(steps.GetPixel(3, 2), 0u) << "it lies higher than they do";
}

}  // namespace
}  // namespace tevk
