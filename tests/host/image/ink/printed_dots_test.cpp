/*
 * Tests the line between printed dots and letters. Bold figures set close together must pass
 * smooth_printed_dots() without a changed byte, and a page with dots under every other row must
 * come out of binarise() close to its print. Pages are set in one bit with a real font and then
 * turned to grey, where the dots are added.
 */
#include "host/image/ink/printed_dots.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <utility>

#include "host/image/depth.h"
#include "host/image/ink/binarise.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

TEST(PrintedDotsTest, BoldFiguresAreNone) {
  for (const auto& [size, tightness] : {std::pair(17, 1), {20, 2}, {26, 3}}) {
    const Face face(kFontFolder + "liberation/LiberationSans-Bold.ttf", size);
    CImage page(640, 480, 1);
    for (int y = 60; y < 440; y += size) {
      // draw() returns where the next figure begins, and taking off `tightness` pushes them
      // together. The figures are equally wide, so their round holes recur almost as evenly as
      // dots.
      for (int x = 40, i = 0; x < 580; ++i)
        x = face.draw(page, x, y, std::u32string(1, U"6098046823"[i % 10])) - tightness;
    }
    const CImage grey = to_grey(page);
    CImage smooth = grey;
    smooth_printed_dots(smooth);
    EXPECT_TRUE(std::ranges::equal(smooth.data(), grey.data())) << size;
  }
}

/// How many pixels differ from `expected`, in percent of its ink.
double difference(const CImage& ink, const CImage& expected) {
  int wrong = 0, print = 0;
  for (int y = 0; y < ink.y_size(); ++y) {
    for (int x = 0; x < ink.x_size(); ++x) {
      print += expected.GetPixel(x, y) != 0;
      wrong += ink.GetPixel(x, y) != expected.GetPixel(x, y);
    }
  }
  return 100.0 * wrong / print;
}

TEST(PrintedDotsTest, UnderEveryOtherRowLeaveTheLettersOfAll) {
  constexpr int kRow = 28, kTop = 56, kBottom = 420, kLeft = 40, kRight = 600;  // pixels
  const Face face(kFontFolder + "liberation/LiberationSans-Regular.ttf", 20);
  CImage print(640, 480, 1);
  for (int y = kTop; y + kRow <= kBottom; y += kRow) {
    // As i begins at y, each row starts at another letter of the text.
    for (int x = kLeft + 8, i = y; x < kRight - 20; ++i) {
      x = face.draw(print, x, y + kRow - 8, std::u32string(1, U"Income 6,098.4 "[i % 15]));
    }
  }
  for (const int distance : {4, 6}) {  // pixels
    // A distance of 4 gives dots of 1 pixel, and 6 gives dots of 2 by 2.
    const auto is_dot = [=](int x, int y) { return x % distance < distance / 3 && y % distance < distance / 3; };
    CImage page = to_grey(print);
    for (int y = kTop; y < kBottom; ++y) {
      // In even rows the condition fails at once, so they get no dots.
      for (int x = kLeft; x < kRight && (y - kTop) / kRow % 2; ++x) {
        // The second call sets a further dot in the middle between four others.
        if (is_dot(x, y) || is_dot(x + distance / 2, y + distance / 2)) page.row(y)[x] = 0;
      }
    }
    // Strokes on dots lose some of their edges.
    EXPECT_LT(difference(binarise(page), print), 35) << distance;
  }
}

}  // namespace
}  // namespace tevk
