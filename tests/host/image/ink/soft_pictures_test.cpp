/*
 * Grey pages with one shaded area are given to blacken_soft_pictures along with a bilevel image of
 * their ink. Photographs and dark bars must turn black in the ink; tints, shadows and the paper
 * around print must stay white.
 */
#include "host/image/ink/soft_pictures.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "tools/typeset/face.h"

namespace tevk {
namespace {

constexpr tagRECT kArea{200, 200, 600, 500};

/// White paper but for an area whose light is told by the distance from its left side, 0 to 1.
template <class Light>
CImage paper_with(Light&& light) {
  CImage grey(800, 800, 8);
  std::ranges::fill(grey.data(), 250);
  for (int y = kArea.top; y < kArea.bottom; ++y) {
    for (int x = kArea.left; x < kArea.right; ++x) {
      grey.row(y)[x] = static_cast<uint8_t>(light(static_cast<double>(x - kArea.left) / kArea.width()));
    }
  }
  return grey;
}

// The first point lies on paper beside the area and must stay white in each case; the second,
// inside the area, gives the answer.
bool is_blackened(const CImage& grey) {
  CImage ink(grey.x_size(), grey.y_size(), 1);
  blacken_soft_pictures(ink, grey);
  EXPECT_EQ(ink.GetPixel(100, 400), 0u);
  return ink.GetPixel(400, 400) != 0;
}

TEST(SoftPicturesTest, AreBlackenedButNotTintsAndShadows) {
  EXPECT_TRUE(is_blackened(paper_with([](double place) { return 80 + 90 * place; }))) << "a photograph";
  EXPECT_TRUE(is_blackened(paper_with([](double) { return 20; }))) << "a black bar";
  EXPECT_FALSE(is_blackened(paper_with([](double) { return 150; }))) << "a tinted box";
  // The light falls from 250 at the left and right to 250 - 400 * 0.25 = 150 in the middle, so
  // those sides have no sharp edge against the paper.
  EXPECT_FALSE(is_blackened(paper_with([](double place) { return 250 - 400 * place * (1 - place); }))) << "a shadow";
}

TEST(SoftPicturesTest, PrintOnThemStaysAsItIs) {
  CImage grey = paper_with([](double place) { return 80 + 90 * place; });
  CImage ink(grey.x_size(), grey.y_size(), 1);
  const tagRECT stroke{380, 300, 385, 340};
  ink.SetRect(stroke);
  for (int y = stroke.top; y < stroke.bottom; ++y) std::fill_n(grey.row(y) + stroke.left, stroke.width(), uint8_t{10});
  blacken_soft_pictures(ink, grey);
  EXPECT_EQ(ink.GetPixel(382, 320), 1u);
  // Column 390 is 5 pixels past the stroke's end at 385: paper close to print stays white, while
  // 500 turns black.
  EXPECT_EQ(ink.GetPixel(390, 320), 0u);
  EXPECT_EQ(ink.GetPixel(500, 320), 1u);
}

TEST(SoftPicturesTest, DetailedOnesAreBlackenedUnlessPrintStandsThere) {
  std::minstd_rand random(1);
  // The light stays below 40 + 120 + 69 = 229, so the noise can't overflow a byte.
  const CImage grey = paper_with([&](double place) { return 40 + 120 * place + random() % 70; });
  CImage ink(grey.x_size(), grey.y_size(), 1);
  CImage with_print = ink;
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 40);
  face.draw(with_print, 220, 300, U"On the quay");
  blacken_soft_pictures(ink, grey);
  EXPECT_EQ(ink.GetPixel(400, 400), 1u);
  blacken_soft_pictures(with_print, grey);
  EXPECT_EQ(with_print.GetPixel(400, 400), 0u);
}

}  // namespace
}  // namespace tevk
