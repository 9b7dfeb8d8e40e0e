/*
 * Paints artificial scans and looks for coloured areas in them, then tries the filters and the
 * rectangle check on small inputs of their own. A scan pairs a colour image at 75 pixels an inch
 * with a bilevel one at 300, and areas come back in pixels of the latter, so a painted box is
 * expected at four times its numbers. The areas form a tree in which each lies in the ground
 * around it, and their colours are entries of a palette.
 */
#include "engine/colour/areas/colour_decomposition.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>

#include "engine/colour/areas/index_filters.h"
#include "engine/colour/areas/rectangle_check.h"
#include "engine/colour/colour_distance.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kResolution = 75;
constexpr Colour kPaper = make_colour(244, 242, 238), kBlue = make_colour(40, 70, 150),
                 kYellow = make_colour(240, 210, 90);

/// A grainy scan of 4 x 5 inches.
class ColourScan {
 public:
  ColourScan() {
    page_.Attach(kColourImage, std::make_unique<CImage>(300, 375, 24, kResolution, kResolution));
    page_.Attach(kBilevelImage, std::make_unique<CImage>(1200, 1500, 1, 4 * kResolution, 4 * kResolution));
    fill({0, 0, 300, 375}, kPaper);
  }
  void fill(const tagRECT& rect, Colour colour) {
    for (int y = rect.top; y < rect.bottom; ++y) {
      for (int x = rect.left; x < rect.right; ++x) {
        uint8_t* rgb = page_.GetImage(kColourImage)->row(y) + 3 * x;
        // The grain runs from -2 to 2 and is the same for the three bytes of a pixel. No colour
        // used here comes within 2 of 0 or 255, so no byte wraps round.
        for (int i = 0; i < 3; ++i) rgb[i] = static_cast<uint8_t>((colour >> 8 * i & 0xFF) + (7 * x + 13 * y) % 5 - 2);
      }
    }
  }
  void write_on(const tagRECT& rect, Colour ink) {
    // Marks of 2 by 6 pixels take the place of letters, and only where they fit: between rows 85
    // and 145 the lines start at 85, 95 and so on up to 135.
    for (int y = rect.top; y + 6 < rect.bottom; y += 10) {
      for (int x = rect.left; x + 2 < rect.right; x += 5) fill({x, y, x + 2, y + 6}, ink);
    }
  }
  ColourRegions find_areas() const { return color_decomp_image(reduce_colours(page_)); }

 private:
  CPage page_;
};

Colour colour_of(const ColourRegions& found, const POLY_BASE& area) {
  const uint8_t* entry = &found.palette[3 * area.get_color()];
  return make_colour(entry[0], entry[1], entry[2]);
}

bool is_near(const I2BOX& a, const I2BOX& b) {
  // Eight pixels of the page are two of the scan.
  constexpr int kBlur = 8;
  return std::abs(a.left - b.left) <= kBlur && std::abs(a.top - b.top) <= kBlur &&
         std::abs(a.right - b.right) <= kBlur && std::abs(a.bottom - b.bottom) <= kBlur;
}

TEST(ColourDecomposition, BoxesLieInTheGroundAroundThem) {
  ColourScan scan;
  // Later fills cover earlier ones, so boxes are painted from the outside in, and writing after
  // its ground.
  scan.fill({50, 50, 250, 200}, kBlue);
  scan.fill({80, 80, 180, 150}, kYellow);
  scan.write_on({85, 85, 175, 145}, make_colour(30, 30, 30));
  scan.write_on({20, 220, 280, 360}, make_colour(30, 30, 30));
  const ColourRegions found = scan.find_areas();
  ASSERT_EQ(found.outlines.size(), 1u);
  const POLY_BASE& ground = *found.outlines.front();
  EXPECT_EQ(ground.box, I2BOX(0, 0, 1200, 1500));
  // The paper is off-white, yet its entry has to come out as pure white.
  EXPECT_EQ(colour_of(found, ground), kWhite);
  // The writing on the paper must not become an area of its own.
  ASSERT_EQ(ground.children.size(), 1u);
  const POLY_BASE& blue = *ground.children.front();
  EXPECT_TRUE(is_near(blue.box, {200, 200, 1000, 800}));
  EXPECT_LT(redmean_distance(rgb_of(colour_of(found, blue)), rgb_of(kBlue)), 300);
  ASSERT_EQ(blue.children.size(), 1u);
  const POLY_BASE& yellow = *blue.children.front();
  EXPECT_TRUE(is_near(yellow.box, {320, 320, 720, 600}));
  EXPECT_LT(redmean_distance(rgb_of(colour_of(found, yellow)), rgb_of(kYellow)), 300);
  for (const POLY_BASE* area : {&ground, &blue, &yellow}) {
    EXPECT_GT(area->area, 0);
    EXPECT_TRUE(area->test_shape(ShapeFlag::rectangular));
  }
}

TEST(ColourDecomposition, APageWithoutAGroundIsFramed) {
  ColourScan scan;
  scan.fill({0, 0, 150, 375}, kBlue);
  scan.fill({150, 0, 300, 375}, kYellow);
  const ColourRegions found = scan.find_areas();
  ASSERT_EQ(found.outlines.size(), 1u);
  EXPECT_EQ(found.outlines.front()->box, I2BOX(0, 0, 1200, 1500));
  // Neither half surrounds the other, so a ground the size of the page has to hold both.
  EXPECT_EQ(found.outlines.front()->children.size(), 2u);
}

TEST(IndexFilters, OnlyAreasStay) {
  CImage image(20, 20, 8);
  for (uint8_t& pixel : image.data()) pixel = 3;
  for (int x = 0; x < 20; ++x) image.row(10)[x] = 7;  // a hairline
  image.row(4)[4] = 9;                                // a speck
  for (int y = 13; y < 18; ++y) std::fill_n(image.row(y) + 5, 5, uint8_t{8});
  bridge_thin_gaps(image);
  // Looked at before the mode filter runs, which would remove the line as well: a window on it
  // holds three 7s and six 3s.
  EXPECT_EQ(image.row(10)[10], 3);
  mode_filter3x3(image);
  EXPECT_EQ(image.row(4)[4], 3);
  EXPECT_EQ(image.row(15)[7], 8);
}

TEST(IndexFilters, EachRowEndsAsItIsBesideItsEdge) {
  CImage image(9, 9, 8);
  for (int y = 0; y < 9; ++y) {
    // Neighbours in a row differ, so equal values at its end can only come from the filter.
    for (int x = 0; x < 9; ++x) image.row(y)[x] = static_cast<uint8_t>(x + y);
  }
  mode_filter3x3(image);
  for (int y = 0; y < 9; ++y) {
    EXPECT_EQ(image.row(y)[7], image.row(y)[6]) << y;
    EXPECT_EQ(image.row(y)[8], image.row(y)[6]) << y;
  }
}

TEST(RectangleCheck, SmallDentsAreStraightened) {
  const struct {
    const char* what;
    std::vector<I2COORD> corners;
    bool is_rectangle;
    int steps;
  } cases[] = {
      {"a rectangle", {{0, 0}, {0, 100}, {200, 100}, {200, 0}}, true, 4},
      {"a dent", {{0, 0}, {0, 100}, {90, 100}, {90, 80}, {110, 80}, {110, 100}, {200, 100}, {200, 0}}, true, 4},
      {"a bay", {{0, 0}, {0, 100}, {60, 100}, {60, 40}, {140, 40}, {140, 100}, {200, 100}, {200, 0}}, false, 8},
      {"a rhombus", {{100, 0}, {0, 50}, {100, 100}, {200, 50}}, false, 4},
  };
  for (const auto& c : cases) {
    POLY_VECT outline;
    outline.set_corners(c.corners);
    EXPECT_EQ(check_rectangle(outline), c.is_rectangle) << c.what;
    // The check itself straightens the outline: a dent 20 wide and 20 deep goes, which turns 8
    // steps into 4, while a bay 80 wide and 60 deep stays. The rhombus shows that four steps are
    // not enough.
    EXPECT_EQ(outline.step_count, c.steps) << c.what;
  }
}

}  // namespace
}  // namespace tevk
