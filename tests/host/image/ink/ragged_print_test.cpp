/*
 * Checks mend_ragged_print() on upright strokes, in grey and in one bit. Strokes of loose dots
 * must become whole, while full ones keep every byte, even with specks beside them. Images are
 * mended in place, and counting the parts of ink then shows whether each stroke hangs together.
 */
#include "host/image/ink/ragged_print.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "host/image/depth.h"
#include "host/image/ink/binarise.h"
#include "host/image/shapes/ink_parts.h"

namespace tevk {
namespace {

constexpr int kStrokes = 12;

/// Upright strokes of three pixels, full ones or such as a grey letter leaves: every second pixel is missing.
CImage strokes(bool of_dots) {
  CImage page(20 * kStrokes + 20, 80, 8);
  std::ranges::fill(page.data(), uint8_t{255});
  for (int y = 20; y < 60; ++y) {
    for (int x = 20; x < page.x_size(); ++x) {
      // The dots form a chessboard and touch only at their corners. Strokes begin at 20, 40 and so
      // on up to 240, twelve in all.
      if (x % 20 < 3 && (!of_dots || (x % 20 + y) % 2 == 0)) page.row(y)[x] = 0;
    }
  }
  return page;
}

TEST(RaggedPrintTest, StrokesOfDotsBecomeWhole) {
  CImage page = strokes(true);
  mend_ragged_print(page);
  const CImage ink = binarise_grey(page);
  EXPECT_EQ(find_ink_parts(ink).size(), kStrokes);
  // Column 21 is the middle of the first stroke. Two rows at either end are left out.
  for (int y = 22; y < 58; ++y) EXPECT_TRUE(ink.GetPixel(21, y)) << y;
}

TEST(RaggedPrintTest, StrokesOfDotsBecomeWholeInOneBit) {
  CImage ink = ImageCutThreshold(strokes(true), 128);
  mend_ragged_print(ink);
  EXPECT_EQ(find_ink_parts(ink).size(), kStrokes);
  for (int y = 22; y < 58; ++y) {
    // Paper is checked too, so no stroke may grow beyond its three columns.
    for (int x = 20; x < ink.x_size(); ++x) EXPECT_EQ(ink.GetPixel(x, y) != 0, x % 20 < 3) << x << " " << y;
  }
}

TEST(RaggedPrintTest, FullStrokesStayAsTheyAre) {
  for (const CImage& page : {strokes(false), ImageCutThreshold(strokes(false), 128)}) {
    CImage mended = page;
    mend_ragged_print(mended);
    EXPECT_TRUE(std::ranges::equal(mended.data(), page.data())) << page.bits_per_pixel();
  }
}

TEST(RaggedPrintTest, SpecksBesideStrokesAreNoTeeth) {
  CImage ink = ImageCutThreshold(strokes(false), 128);
  for (int y = 23; y < 58; y += 4) {
    // Strokes end at column 22 and specks stand at 24, with one pixel of paper between, in every
    // fourth row like the teeth of a ragged edge.
    for (int x = 24; x < ink.x_size(); x += 20) ink.SetRect(tagRECT{x, y, x + 1, y + 1});
  }
  const CImage specked = ink;
  mend_ragged_print(ink);
  EXPECT_TRUE(std::ranges::equal(ink.data(), specked.data()));
}

}  // namespace
}  // namespace tevk
