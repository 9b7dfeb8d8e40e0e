/*
 * Traces contours in bilevel images and areas of equal value in 8-bit ones, and holds the trees
 * against a simple flood fill. enclosed turns a contour's packed steps into a set of pixels, and
 * check uses it to test boxes, areas, nesting and order, then compares what is left after removing
 * inner contours with flood. Some small cases have steps or counts worked out by hand; random
 * images with fixed seeds add many more.
 */
#include "host/image/shapes/contour.h"

#include <gtest/gtest.h>

#include <map>
#include <random>
#include <set>

#include "host/image/image.h"
#include "host/image/shapes/contour_areas.h"
#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

using Pixels = std::set<std::pair<int, int>>;  // row, column

/// The pixels that a contour encloses: those with an odd number of its vertical steps on their left.
Pixels enclosed(const CONTOUR_TREE& tree, const CONTOUR& contour) {
  Pixels pixels;
  const auto steps = tree.steps_of(contour);
  int x = contour.start.x, y = contour.start.y;
  for (uint32_t i = 0; i < contour.step_count; ++i) {
    // Codes 0, 1, 2 and 3 go right, up, left and down. Four share a byte, the first in the lowest
    // two bits: 0x95 holds 1, 1, 1, 2.
    const int code = steps[i / 4] >> 2 * (i % 4) & 3;
    // Positions are corners of pixels, not pixels. A step up passes row y - 1, so y changes before
    // the row is marked; a step down passes row y, so it changes afterwards.
    if (code == 1) --y;
    if (code % 2) {
      for (int right = x; right < contour.box.right; ++right) {
        if (!pixels.insert({y, right}).second) pixels.erase({y, right});
      }
    }
    if (code == 3) ++y;
    if (code % 2 == 0) x += 1 - code;
  }
  EXPECT_EQ(I2COORD(x, y), contour.start) << "the contour isn't closed";
  return pixels;
}

Pixels flood(const CImage& image, const I2BOX& box, int x, int y, bool over_corners) {
  Pixels area, open{{y, x}};
  while (!open.empty()) {
    // The pair is copied, as erasing it from the set would leave a reference dangling.
    const auto [row, column] = *open.begin();
    open.erase(open.begin());
    area.insert({row, column});
    for (int dy = -1; dy <= 1; ++dy) {
      for (int dx = -1; dx <= 1; ++dx) {
        const int next_x = column + dx, next_y = row + dy;
        if (dx && dy && !over_corners) continue;
        if (next_x < box.left || next_x >= box.right || next_y < box.top || next_y >= box.bottom) continue;
        if (image.GetPixel(next_x, next_y) != image.GetPixel(x, y) || area.contains({next_y, next_x})) continue;
        open.insert({next_y, next_x});
      }
    }
  }
  return area;
}

/// Holds a tree against what a flood fill from each contour's start finds.
void check(const CONTOUR_TREE& tree, const CImage& image, const I2BOX& box) {
  const bool has_values = image.bits_per_pixel() == 8;
  std::vector<Pixels> own;                                   // without what inner contours enclose
  std::map<uint32_t, std::pair<int, int>> previous_sibling;  // its first pixel
  Pixels covered;
  for (const CONTOUR& contour : tree.contours) {
    const Pixels inside = own.emplace_back(enclosed(tree, contour));
    ASSERT_FALSE(inside.empty());
    I2BOX extent;
    for (const auto& [y, x] : inside) extent |= I2BOX(x, y, x + 1, y + 1);
    EXPECT_EQ(contour.box, extent);
    EXPECT_EQ(contour.area, static_cast<int>(inside.size()));
    // The start is the lower left corner of a run in the lowest row, so the pixel at y - 1 is
    // inside and its left neighbour isn't.
    EXPECT_EQ(contour.start.y, extent.bottom);
    EXPECT_TRUE(inside.contains({contour.start.y - 1, contour.start.x}));
    EXPECT_FALSE(inside.contains({contour.start.y - 1, contour.start.x - 1}));
    // Contours with the same enclosing one must come in order of their first pixels, by row and
    // then by column. The first of them is compared with (-1, -1), which lies before any pixel.
    auto& previous = previous_sibling.try_emplace(contour.enclosing, -1, -1).first->second;
    EXPECT_LT(previous, *inside.begin());
    previous = *inside.begin();
    if (contour.enclosing == kNoContour) continue;
    // An enclosing contour comes before those inside it, so its pixels are already in own.
    ASSERT_LT(contour.enclosing, own.size() - 1);
    EXPECT_NE(tree.contours[contour.enclosing].is_hole, contour.is_hole);
    // Each pixel must still be there to erase: inner contours lie wholly inside and don't overlap
    // one another.
    for (const auto& pixel : inside) EXPECT_EQ(own[contour.enclosing].erase(pixel), 1u);
  }
  for (std::size_t i = 0; i < own.size(); ++i) {
    const CONTOUR& contour = tree.contours[i];
    // Where each pixel belongs to an area, those inside a hole take up all of it.
    if (has_values && contour.is_hole) {
      EXPECT_TRUE(own[i].empty());
      continue;
    }
    // Bilevel ink joins over corners and paper over sides only; areas of equal value join over
    // sides.
    const bool over_corners = !has_values && !contour.is_hole;
    EXPECT_EQ(own[i], flood(image, box, contour.start.x, contour.start.y - 1, over_corners));
    // merge moves the pixels out of own[i], so this must follow the comparison.
    if (!contour.is_hole) covered.merge(own[i]);
  }
  for (int y = box.top; y < box.bottom; ++y) {
    for (int x = box.left; x < box.right; ++x) {
      EXPECT_EQ(covered.contains({y, x}), has_values || image.GetPixel(x, y)) << x << ", " << y;
    }
  }
}

TEST(ContourTest, StepsRunFromTheLowestRunWithTheInkOnTheLeft) {
  CImage image = drawn_image({
      "......",
      ".####.",
      ".#..#.",
      ".####.",
      "......",
  });
  const CONTOUR_TREE tree = trace_contours(PIXELS(&image), {0, 0, 6, 5});
  ASSERT_EQ(tree.contours.size(), 2u);
  const CONTOUR &ring = tree.contours[0], &hole = tree.contours[1];
  EXPECT_EQ(ring.start, I2COORD(1, 4));
  EXPECT_EQ(ring.step_count, 14u);
  // 4 right, 3 up, 4 left, 3 down
  EXPECT_TRUE(std::ranges::equal(tree.steps_of(ring), std::vector<uint8_t>{0x00, 0x95, 0xEA, 0x0F}));
  EXPECT_EQ(hole.start, I2COORD(2, 3));
  EXPECT_EQ(hole.enclosing, 0u);
  // up, 2 right, down, 2 left
  EXPECT_TRUE(std::ranges::equal(tree.steps_of(hole), std::vector<uint8_t>{0xC1, 0x0A}));
}

TEST(ContourTest, InkMeetsOverCornersAndPaperOverSides) {
  const struct {
    const char* what;
    std::vector<std::string> rows;
    std::size_t contours;
  } cases[] = {
      {"nothing", {"..", ".."}, 0},
      {"one pixel", {"#"}, 1},
      {"pixels that meet at a corner", {"#.", ".#"}, 1},
      {"a ring of corners", {".#.", "#.#", ".#."}, 2},
      {"holes that meet at a corner", {"####", "#.##", "##.#", "####"}, 3},
      {"a hole that is open at a corner", {"####.", "#..#.", "#.##.", "###.."}, 2},
      {"a bay that a corner closes", {"####", "#..#", "#.#.", "##.#"}, 2},
      {"dot in a ring", {"#####", "#...#", "#.#.#", "#...#", "#####"}, 3},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    CImage image = drawn_image(c.rows);
    const I2BOX box(0, 0, image.x_size(), image.y_size());
    const CONTOUR_TREE tree = trace_contours(PIXELS(&image), box);
    EXPECT_EQ(tree.contours.size(), c.contours);
    check(tree, image, box);
  }
}

TEST(ContourTest, RandomPagesAgreeWithFloodFill) {
  std::mt19937 random(1);
  for (int round = 0; round < 150; ++round) {
    SCOPED_TRACE(round);
    CImage image(1 + random() % 150, 1 + random() % 25, 1);
    const unsigned ink = 1 + random() % 9;
    for (int y = 0; y < image.y_size(); ++y) {
      for (int x = 0; x < image.x_size(); ++x) {
        if (random() % 10 < ink) image.SetRect(tagRECT{x, y, x + 1, y + 1});
      }
    }
    const I2BOX whole(0, 0, image.x_size(), image.y_size());
    check(trace_contours(PIXELS(&image), whole), image, whole);
    const int left = random() % image.x_size(), top = random() % image.y_size();
    // The part is at least one pixel wide and reaches the bottom edge. Contours are cut at its
    // sides, and flood stops there too.
    const I2BOX part(left, top, left + 1 + random() % (image.x_size() - left), image.y_size());
    check(trace_contours(PIXELS(&image), part), image, part);
  }
}

TEST(ContourTest, ABoxIsCutAtTheImage) {
  CImage image(70, 3, 1);
  image.SetRect();
  const CONTOUR_TREE tree = trace_contours(PIXELS(&image), {-5, -5, 100, 100});
  ASSERT_EQ(tree.contours.size(), 1u);
  EXPECT_EQ(tree.contours[0].box, I2BOX(0, 0, 70, 3));
  // Twice 70 + 3, the way around the whole image.
  EXPECT_EQ(tree.contours[0].step_count, 146u);
  EXPECT_TRUE(trace_contours(PIXELS(&image), {80, 0, 90, 3}).contours.empty());
  EXPECT_TRUE(trace_contours(PIXELS(), {0, 0, 9, 9}).contours.empty());
}

TEST(ContourTest, RingsNestAsDeepAsThePageAllows) {
  constexpr int kSide = 4001;
  CImage image(kSide, kSide, 1);
  // Each square turns over what lies inside the last, which leaves rings one pixel wide, ink and
  // paper by turns, down to a single pixel: 2001 levels.
  for (int i = 0; i <= kSide / 2; ++i) image.InvertRect(tagRECT{i, i, kSide - i, kSide - i});
  const CONTOUR_TREE tree = trace_contours(PIXELS(&image), {0, 0, kSide, kSide});
  ASSERT_EQ(tree.contours.size(), kSide / 2 + 1u);
  for (uint32_t i = 1; i < tree.contours.size(); ++i) ASSERT_EQ(tree.contours[i].enclosing, i - 1);
}

TEST(ContourTest, AreasOfEqualValueAgreeWithFloodFill) {
  std::mt19937 random(2);
  for (int round = 0; round < 150; ++round) {
    SCOPED_TRACE(round);
    CImage image(1 + random() % 30, 1 + random() % 30, 8);
    const unsigned values = 1 + random() % 4;
    // About two pixels in three are 0 and the others take one of up to four values from 255 down,
    // so areas of several values touch.
    for (uint8_t& pixel : image.data()) pixel = random() % 3 ? 0 : 255 - random() % values;
    const int left = random() % image.x_size(), top = random() % image.y_size();
    const I2BOX part(left, top, image.x_size(), image.y_size());
    check(trace_areas(PIXELS(&image), part), image, part);
  }
}

}  // namespace
}  // namespace tevk
