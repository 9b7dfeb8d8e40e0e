#include "engine/model/outlines/stroke_slant.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/drawn_letters.h"

namespace tevk {
namespace {

/// A stroke, 60 rows high and 8 columns wide, that leans one column to the right in `rows`.
Outlines stroke(double rows) {
  const double lean = rows == 0 ? 0 : 1 / rows;
  CImage image = painted_image(80, 80, [&](double x, double y) {
    const double column = x + (y - 70) * lean - 30;
    return y > 10 && y < 70 && column > 0 && column < 8;
  });
  return traced(image);
}
/// A ring, 60 rows high, that leans in the same way.
Outlines ring(double rows) {
  CImage image = painted_image(100, 80, [&](double x, double y) {
    const double column = (x + (rows == 0 ? 0 : (y - 40) / rows) - 50) / 20;
    const double row = (y - 40) / 30;
    const double square = column * column + row * row;
    return square < 1 && square > 0.5;
  });
  return traced(image);
}

/// Rows for each column of a direction; 0 for upright.
double rows_of(double dx, double dy) { return dx == 0 ? 0 : -dy / dx; }

TEST(StrokeSlant, IsFoundOnStrokesSidesAndCentres) {
  for (double rows : {0.0, 4.0, 6.0}) {
    const Outlines outlines = stroke(rows);
    const POLY_STEP& outline = *outlines.at(0);

    const I2COORD centres = centroid_slant(outline);
    EXPECT_NEAR(rows_of(centres.x, centres.y), rows, 0.3);

    SlantSum strokes;
    add_stroke_slant(outline, outline.box.top, outline.box.bottom, 4, strokes);
    EXPECT_NEAR(rows_of(strokes.dx, strokes.dy), rows, 1.0);

    for (SlantSides sides : {SlantSides::all, SlantSides::left, SlantSides::right, SlantSides::outer}) {
      const I2COORD crossing =
          crossing_slant(outline, {outline.box.top, outline.box.bottom, 0.75f, 0.25f}, sides, 8, false);
      EXPECT_NEAR(rows_of(crossing.x, crossing.y), rows, 0.5) << static_cast<int>(sides);
    }

    const Outlines rings = ring(rows);
    SlantSum sides;
    add_round_side_slant(*rings.at(0), 10, 70, true, sides);
    add_round_side_slant(*rings.at(0), 10, 70, false, sides);
    // Round sides lean less than their letter, so gentle slants count half as much again.
    EXPECT_NEAR(rows_of(sides.dx, sides.dy), std::min(rows, 4.0), 1.0);
  }
}

TEST(StrokeSlant, IsNoneForShapesThatLeanTooFar) {
  const Outlines outlines = stroke(1.5);
  EXPECT_EQ(centroid_slant(*outlines.at(0)), I2COORD());
  SlantSum strokes;
  add_stroke_slant(*outlines.at(0), 10, 70, 4, strokes);
  EXPECT_EQ(strokes.weight, 0);
}

TEST(StrokeSlant, WeighsBothSidesOfAStroke) {
  const Outlines outlines = stroke(0);
  SlantSum sum;
  add_stroke_slant(*outlines.at(0), 10, 70, 4, sum);
  // Two sides of 30 rows, each counted where it reaches the row and where it leaves it.
  EXPECT_EQ(sum.dx, 0);
  EXPECT_EQ(sum.dy, -80 * 30 * 30);
  EXPECT_EQ(sum.weight, 8 * 30);
}

TEST(EdgeRows, AreWhereMostOfTheEdgeLies) {
  // An 'n' with a serif that rises above it, and a plain diagonal.
  CImage letter = painted_image(40, 40, [](double x, double y) {
    const bool arch = y > 10 && y < 16 && x > 5 && x < 35;
    const bool legs = y > 10 && y < 36 && ((x > 5 && x < 11) || (x > 29 && x < 35));
    const bool serif = y > 7 && y < 11 && x > 5 && x < 8;
    return arch || legs || serif;
  });
  CImage diagonal = painted_image(40, 40, [](double x, double y) { return std::abs(x + y - 40) < 3; });
  const Outlines n = traced(letter);
  const Outlines slash = traced(diagonal);
  EXPECT_EQ(upper_edge_row(*n.at(0)), 10);
  EXPECT_EQ(lower_edge_row(*n.at(0)), 36);
  EXPECT_EQ(upper_edge_row(*slash.at(0)), slash.at(0)->box.top);
}

}  // namespace
}  // namespace tevk
