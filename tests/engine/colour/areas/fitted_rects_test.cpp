// How coloured boxes become exact rectangles.
#include <gtest/gtest.h>

#include "engine/colour/areas/rect_edges.h"
#include "engine/colour/areas/rect_nesting.h"
#include "engine/colour/areas/rect_sides.h"
#include "engine/colour/areas/rectangle_check.h"
#include "host/page/page.h"

namespace tevk {
namespace {

LETTER letter_at(int left, int top, int right, int bottom) {
  LETTER letter;
  letter.set_box({left, top, right, bottom});
  return letter;
}

class FittedRects : public testing::Test {
 protected:
  FittedRects() { page_.box = {0, 0, 1000, 1000}; }
  bool insert(const I2BOX& box) {
    auto rect = std::make_unique<FittedRect>();
    rect->box = box;
    // Ownership goes with the call, so a refused box does not come back to the caller.
    return insert_fitted_rect(page_, std::move(rect), letters_);
  }

  FittedRect page_;
  std::vector<LETTER> letters_;
};

TEST_F(FittedRects, NestWhateverOrderTheyComeIn) {
  ASSERT_TRUE(insert({200, 200, 300, 300}));
  // Encloses the box already there, which must move into it. The next one lies beside it, and the
  // last joins the first inside.
  ASSERT_TRUE(insert({100, 100, 500, 500}));
  ASSERT_TRUE(insert({600, 100, 900, 500}));
  ASSERT_TRUE(insert({320, 200, 400, 300}));
  ASSERT_EQ(page_.children.size(), 2u);
  EXPECT_EQ(page_.children[1]->box, I2BOX(600, 100, 900, 500));
  ASSERT_EQ(page_.children[0]->children.size(), 2u);
}

TEST_F(FittedRects, AreCutWhereTheyCrossALittle) {
  // Eight shared columns are all taken from the first box. Ten shared rows are divided, so that
  // one box ends at 395 and the other starts at 396. A box that sticks out by 10 loses that part
  // and becomes a child.
  const struct {
    const char* what;
    I2BOX second;
    I2BOX first_then;
    I2BOX second_then;
  } cases[] = {
      {"beside", {392, 100, 700, 400}, {100, 100, 392, 400}, {392, 100, 700, 400}},
      {"below", {100, 390, 400, 700}, {100, 100, 400, 395}, {100, 396, 400, 700}},
      {"nearly inside", {300, 200, 410, 250}, {100, 100, 400, 400}, {300, 200, 400, 250}},
  };
  for (const auto& c : cases) {
    page_.children.clear();
    ASSERT_TRUE(insert({100, 100, 400, 400}));
    ASSERT_TRUE(insert(c.second)) << c.what;
    const FittedRect& first = *page_.children[0];
    EXPECT_EQ(first.box, c.first_then) << c.what;
    const FittedRect& second = first.children.empty() ? *page_.children[1] : *first.children[0];
    EXPECT_EQ(second.box, c.second_then) << c.what;
  }
}

TEST_F(FittedRects, LeaveLettersWhole) {
  letters_ = {letter_at(95, 150, 115, 170), letter_at(380, 150, 403, 170)};
  ASSERT_TRUE(insert({100, 100, 400, 400}));
  // The letters have 15 of 20 and 20 of 23 columns inside, so the sides move out to one column
  // beyond them, 95 - 1 and 403 + 1.
  EXPECT_EQ(page_.children[0]->box, I2BOX(94, 100, 404, 400)) << "more of both lies inside";
  letters_ = {letter_at(560, 150, 640, 230)};
  // Column 600 halves the letter, which spans 560 to 640, so neither side can have it and the box
  // is refused.
  EXPECT_FALSE(insert({600, 100, 900, 400})) << "in the middle of a large one";
}

TEST(RectSides, RunWhereMostOfTheOutlineDoes) {
  POLY_VECT rough;
  rough.set_corners(std::vector<I2COORD>{
      {10, 10}, {10, 200}, {4, 200}, {4, 230}, {10, 230}, {10, 400}, {500, 400}, {500, 12}, {300, 12}, {300, 10}});
  // The upper side runs 290 columns at row 10 and 200 at row 12; their mean by length, 10.8,
  // agrees with 11. For the left side that mean is 9.5, which agrees with 10.
  EXPECT_EQ(fit_rect_sides(rough), I2BOX(10, 11, 500, 400));
}

TEST(RectSides, AreKnownByCornersAndStraightness) {
  POLY_VECT leaning;  // with a dent in its lower side
  leaning.set_corners(std::vector<I2COORD>{
      {100, 100}, {110, 500}, {200, 500}, {200, 440}, {300, 440}, {300, 500}, {510, 500}, {500, 100}});
  const std::array<OutlineCorner, 4> corners = outline_corner_points(leaning);
  const int expected[] = {0, 1, 6, 7};
  for (int i = 0; i < 4; ++i) EXPECT_EQ(corners[i].vertex, expected[i]);
  PathLengths total;
  EXPECT_EQ(path_deviation_percent(leaning, 0, 1, 2, total), 0);
  // The dent takes 100 of the side's 400 columns off the straight line; its upright steps do not
  // count.
  EXPECT_EQ(path_deviation_percent(leaning, 1, 6, 2, total), 25);
  // The total adds up over both calls, 400 for the left side and 400 for the lower one.
  EXPECT_EQ(total.all, 800);
}

TEST(RectSides, MayAllBeRuleLines) {
  POLY_VECT box;
  box.set_box({100, 100, 500, 300});
  CPage page;
  for (const tagRECT& line :
       {tagRECT{100, 100, 500, 100}, {500, 310, 90, 300}, {100, 100, 100, 300}, {505, 95, 500, 300}}) {
    // Asked before each line is added, so three sides are not enough. Some lines are askew,
    // overrun a corner or run from right to left, and still count.
    EXPECT_FALSE(is_line_frame(page, box));
    page.AppendLine({.x1 = line.left, .y1 = line.top, .x2 = line.right, .y2 = line.bottom, .flags = {}});
  }
  EXPECT_TRUE(is_line_frame(page, box));
}

TEST(RectangleCheck, SucceedsWithoutThinParts) {
  POLY_VECT label;  // with a pointer below it
  label.set_corners(
      std::vector<I2COORD>{{0, 0}, {0, 100}, {140, 100}, {140, 180}, {148, 180}, {148, 100}, {300, 100}, {300, 0}});
  EXPECT_FALSE(check_rectangle(label));
  EXPECT_TRUE(check_trimmed_rectangle(label, 75));
  // The pointer, 8 columns wide and 80 rows long, no longer counts; with it the outline reached
  // down to row 180.
  EXPECT_EQ(label.box, I2BOX(0, 0, 300, 100));
}

TEST(RectEdges, MoveToTheEndOfTheColour) {
  CImage image(200, 200, 24);
  image.SetRect();
  for (int y = 50; y < 150; ++y) {
    for (int x = 40; x < 160; ++x) image.row(y)[3 * x] = 20;
  }
  // Each side moves by 2 or 3 pixels, out or in, to the patch in columns 40 to 159 and rows 50 to
  // 149. The sides of the second box are at least 20 away and stay.
  EXPECT_EQ(fit_sides_to_colour({42, 47, 158, 153}, image, {20, 255, 255}), I2BOX(40, 50, 160, 150));
  EXPECT_EQ(fit_sides_to_colour({60, 70, 120, 130}, image, {20, 255, 255}), I2BOX(60, 70, 120, 130)) << "no edge near";
}

}  // namespace
}  // namespace tevk
