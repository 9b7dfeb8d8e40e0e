/*
 * Checks that huge pages shrink while they are read: a factor is chosen from sides and depth, then
 * the caller fills each row from next_row() and finish_row() takes it into the reduced image.
 */
#include "host/image/formats/page_rows.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tevk {
namespace {

TEST(PageRowsTest, OnlyHugePagesAreReduced) {
  EXPECT_EQ(page_reduction(9900, 7000, 24), 1);  // A3 at 600 dpi
  EXPECT_EQ(page_reduction(26000, 30000, 24), 4);
  // Depth counts as well as the sides: the same size gives 4 at 8 bits and 1 at one bit.
  EXPECT_EQ(page_reduction(32767, 32767, 8), 4);
  EXPECT_EQ(page_reduction(32767, 32767, 1), 1);
}

TEST(PageRowsTest, APixelIsTheMeanOfASquare) {
  // What is left over at the right and below is dropped.
  const uint8_t grey[3][5] = {{10, 20, 0, 0, 99}, {30, 40, 0, 255, 99}, {99, 99, 99, 99, 99}};
  CImage reduced(2, 1, 8);
  PageRows rows(reduced, 5, 2);
  for (const auto& row : grey) {
    std::ranges::copy(row, rows.next_row());
    rows.finish_row();
  }
  EXPECT_EQ(reduced.GetPixel(0, 0), 25u);
  // 255 / 4 is 63.75 and is cut, not rounded.
  EXPECT_EQ(reduced.GetPixel(1, 0), 63u);

  CImage colour(1, 1, 24);
  PageRows colour_rows(colour, 2, 2);
  for (const uint8_t level : {10, 20}) {
    const uint8_t row[] = {level, 0, 255, level, 100, 255};
    std::ranges::copy(row, colour_rows.next_row());
    colour_rows.finish_row();
  }
  // Red lies in the lowest byte, and green is the mean of 0 and 100.
  EXPECT_EQ(colour.GetPixel(0, 0), 15u | 50 << 8 | 255 << 16);
}

}  // namespace
}  // namespace tevk
