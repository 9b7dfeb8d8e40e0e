/*
 * Checks TRGV_Shape, a set of pixels kept as rectangles, on shapes small enough to follow by eye.
 * Many are drawn as rows of text, which drawn_shape inserts pixel by pixel, and rects_of makes the
 * stored rectangles comparable. The rectangles are half open: right and bottom lie one past the
 * last pixel. Their order, by bands from the top and from left to right within a band, is part of
 * what is expected.
 */
#include "host/page/shape.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace tevk {
namespace {

/// '#' is in the shape.
TRGV_Shape drawn_shape(const std::vector<std::string>& rows) {
  TRGV_Shape shape;
  for (int y = 0; y < static_cast<int>(rows.size()); ++y) {
    for (int x = 0; x < static_cast<int>(rows[y].size()); ++x) {
      if (rows[y][x] == '#') shape.Insert({x, y, x + 1, y + 1});
    }
  }
  return shape;
}

using Rects = std::vector<tagRECT>;
// begin and end come from two calls, so GetRectArray has to hand out the same storage both times.
Rects rects_of(const TRGV_Shape& shape) { return {shape.GetRectArray().begin(), shape.GetRectArray().end()}; }

TEST(Shape, KeepsEachPixelOnceInTheFewestBands) {
  TRGV_Shape shape({0, 0, 4, 4});
  shape.Insert({2, 2, 6, 6});
  EXPECT_EQ(rects_of(shape), (Rects{{0, 0, 4, 2}, {0, 2, 6, 4}, {2, 4, 6, 6}}));
  // The cut through columns 1 and 2 splits the upper two bands; the lowest, from 2 to 6, loses
  // column 2 and starts at 3.
  shape.Remove({1, 0, 3, 6});
  EXPECT_EQ(rects_of(shape), (Rects{{0, 0, 1, 2}, {3, 0, 4, 2}, {0, 2, 1, 4}, {3, 2, 6, 4}, {3, 4, 6, 6}}));
  EXPECT_EQ(shape.GetBoundRectangle(), (tagRECT{0, 0, 6, 6}));
  shape.Insert({0, 0, 6, 6});
  EXPECT_EQ(rects_of(shape), (Rects{{0, 0, 6, 6}}));
  shape.InterSection({4, 4, 9, 9});
  EXPECT_EQ(rects_of(shape), (Rects{{4, 4, 6, 6}}));
  shape.Insert({7, 7, 7, 9});
  EXPECT_EQ(shape.GetRectCount(), 1) << "an empty rectangle adds nothing";
}

TEST(Shape, TellsWhatItCoversAndMeets) {
  TRGV_Shape angle = drawn_shape({"##", "#."});
  EXPECT_TRUE(angle.IsContain(tagRECT{0, 0, 2, 1}));
  EXPECT_FALSE(angle.IsContain(tagRECT{0, 0, 2, 2}));
  EXPECT_TRUE(angle.IsIntersect(tagRECT{0, 0, 2, 2}));
  EXPECT_FALSE(angle.IsIntersect(tagRECT{1, 1, 2, 2}));
  EXPECT_FALSE(angle.IsIntersect(TRGV_Shape({2, 0, 3, 3}))) << "a shared side is no common pixel";
}

// The fifth drawing is one piece whose inner gap touches the outside at a corner; that still
// counts as a hole.
TEST(Shape, FallsApartWherePixelsMeetOnlyAtCorners) {
  struct {
    std::vector<std::string> drawing;
    std::size_t pieces;
    bool one_piece_without_holes;
  } cases[] = {
      {{"##", "#."}, 1, true},           {{"#.", ".#"}, 2, false},          {{"#.#", "###"}, 1, true},
      {{"###", "#.#", "###"}, 1, false}, {{"###", "#.#", "##."}, 1, false}, {{"#.#"}, 2, false},
  };
  for (const auto& c : cases) {
    TRGV_Shape shape = drawn_shape(c.drawing);
    EXPECT_EQ(shape.ExtractShapes().size(), c.pieces) << c.drawing[0];
    EXPECT_EQ(shape.IsPizzaBox(), c.one_piece_without_holes) << c.drawing[0];
  }
  std::vector<TRGV_Shape> pieces = drawn_shape({"#..#", "#.##"}).ExtractShapes();
  EXPECT_EQ(rects_of(pieces[0]), (Rects{{0, 0, 1, 2}}));
  // A piece keeps the coordinates that it had in the whole shape.
  EXPECT_EQ(pieces[1], drawn_shape({"...#", "..##"}));
}

TEST(Shape, GoesToAPolygonAndBack) {
  TRGV_Shape shape = drawn_shape({"#.##", "####", ".##."});
  // The corners run clockwise from the top left, with y growing downwards.
  std::vector<I2COORD> corners = shape.GetNodeArray();
  EXPECT_EQ(corners,
            (std::vector<I2COORD>{
                {0, 0}, {1, 0}, {1, 1}, {2, 1}, {2, 0}, {4, 0}, {4, 2}, {3, 2}, {3, 3}, {1, 3}, {1, 2}, {0, 2}}));
  EXPECT_EQ(TRGV_Shape::FromCorners(corners), shape);
  EXPECT_EQ(drawn_shape({"##.", "..#"}).GetNodeArray().size(), 4u) << "only the first piece";
}

}  // namespace
}  // namespace tevk
