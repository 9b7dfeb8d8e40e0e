/*
 * Checks that remove_printed_dots() clears regular dots from a one-bit image while the strokes on
 * them keep over nine tenths of their ink, and that even rows of small strokes are left alone.
 * Each picture is changed in place and then judged by the ink in chosen windows.
 */
#include "host/image/ink/bilevel_dots.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace tevk {
namespace {

constexpr int kSide = 160;

/// Fine stripes that stand for print, and a letter of 12 pixels' strokes on dots with a distance of `period`.
CImage print_on_dots(int period) {
  CImage image(kSide, kSide, 1);
  for (int y = 0; y < kSide; y += period) {
    // Dots are half the period wide: 1 pixel for 2, and 2 pixels for 4.
    for (int x = 0; x < kSide; x += period) image.SetRect(tagRECT{x, y, x + period / 2, y + period / 2});
  }
  image.SetRect(tagRECT{60, 40, 72, 120});
  image.SetRect(tagRECT{72, 108, 110, 120});
  return image;
}

int ink_in(const CImage& image, int left, int top, int right, int bottom) {
  int count = 0;
  for (int y = top; y < bottom; ++y) {
    // The leftmost pixel is the highest bit of its byte: x = 9 is bit 6 of byte 1.
    for (int x = left; x < right; ++x) count += image.row(y)[x / 8] >> (7 - x % 8) & 1;
  }
  return count;
}

TEST(BilevelDots, GoAndLeaveTheLettersOnThem) {
  for (const int period : {2, 4}) {
    CImage image = print_on_dots(period);
    remove_printed_dots(image);
    // The window ends 4 pixels before the letter and keeps 16 from the border.
    EXPECT_EQ(ink_in(image, 16, 16, 56, 144), 0) << period;
    EXPECT_GT(ink_in(image, 61, 42, 71, 118), 10 * 76 * 9 / 10) << period;
  }
}

TEST(BilevelDots, OfNewspapersLeaveThinStrokes) {
  constexpr double kPeriod = 7;  // some 60 dots an inch in rows that lie aslant, at 300 pixels an inch
  CImage image(kSide, kSide, 1);
  const auto wave = [](int at) { return std::cos(2 * std::numbers::pi * at / kPeriod); };
  for (int y = 0; y < kSide; ++y) {
    for (int x = 0; x < kSide; ++x) {
      // The sum peaks where x and y are both multiples of 7 and again in the middle between four
      // such points, so the rows of dots run at 45 degrees.
      if (wave(x + y) + wave(x - y) > 0.5) image.SetRect(tagRECT{x, y, x + 1, y + 1});
    }
  }
  image.SetRect(tagRECT{60, 40, 65, 120});
  remove_printed_dots(image);
  EXPECT_EQ(ink_in(image, 16, 16, 40, 144), 0);
  EXPECT_GT(ink_in(image, 60, 40, 65, 120), 5 * 80 * 9 / 10);
}

TEST(BilevelDots, AreNoFinePrint) {
  CImage image(kSide, kSide, 1);
  for (int y = 10; y < kSide - 20; y += 16) {
    // The spacing is as even as that of dots, but each stroke is 3 by 10 pixels.
    for (int x = 10; x < kSide - 20; x += 6) image.SetRect(tagRECT{x, y, x + 3, y + 10});
  }
  const CImage before = image;
  remove_printed_dots(image);
  EXPECT_TRUE(std::ranges::equal(image.data(), before.data()));
}

}  // namespace
}  // namespace tevk
