/*
 * Checks the height of a baseline at a given x, both for a plain line and for a curve put together
 * from Bézier pieces of degree one to three. The pieces are found by x, so a test fills them from
 * left to right and sets the count with them. A cubic needs its parameter searched for, which the
 * last two tests check within a tolerance or by bounds.
 */
#include "engine/model/regions/baseline_curve.h"

#include <gtest/gtest.h>

#include <random>

namespace tevk {
namespace {

TEST(BaselineCurveTest, GoesOnStraightBeyondItsEnds) {
  BASELINE_CURVE curve;
  // Rises 10 over 1000 from a height of 200 at x = 0, so x = 500 gives 205 and x = -1000 gives
  // 190.
  baseline_curve_set_line(curve, 1000, 10, 200);
  for (auto [x, y] : {std::pair(-1000, 190), {0, 200}, {500, 205}, {1000, 210}, {2000, 220}}) {
    EXPECT_DOUBLE_EQ(baseline_curve_value(curve, x), y) << x;
  }
  EXPECT_EQ(baseline_curve_value(BASELINE_CURVE(), 5), 0);
}

TEST(BaselineCurveTest, TakesThePieceThatServesX) {
  BASELINE_CURVE curve;
  curve.piece_count = 3;
  curve.pieces[0] = {1, {F4COORD(0, 0), F4COORD(10, 10)}};
  curve.pieces[1] = {2, {F4COORD(10, 50), F4COORD(15, 60), F4COORD(20, 50)}};
  curve.pieces[2] = {3, {F4COORD(20, 50), F4COORD(30, 53), F4COORD(40, 56), F4COORD(50, 59)}};
  EXPECT_DOUBLE_EQ(baseline_curve_value(curve, 5), 5);
  // Two pieces meet at x = 10 with different heights, and the one that starts there wins: 50, not
  // 10.
  EXPECT_DOUBLE_EQ(baseline_curve_value(curve, 10), 50);
  // The middle of the quadratic is (50 + 2 * 60 + 50) / 4 = 55.
  EXPECT_DOUBLE_EQ(baseline_curve_value(curve, 15), 55);
  EXPECT_NEAR(baseline_curve_value(curve, 35), 54.5, 1e-4);
  // The last piece climbs 0.3 per unit and goes on past its end at 50: 50 + 40 * 0.3 = 62.
  EXPECT_NEAR(baseline_curve_value(curve, 60), 62, 1e-4);
}

TEST(BaselineCurveTest, FindsTheParameterOfAnUnevenCubic) {
  BEZIER_PIECE piece{3, {F4COORD(0, 0), F4COORD(10, 0), F4COORD(20, 40), F4COORD(300, 40)}};
  double t = 0;
  double y = bezier_piece_value(piece, 40, &t);
  F4COORD point = bezier_piece_point(piece, t);
  EXPECT_NEAR(point.x, 40, 1.0);
  EXPECT_EQ(point.y, y);
}

TEST(BaselineCurveTest, StaysBetweenItsPointsHoweverItBends) {
  std::mt19937 random(1);
  const auto inner = [&random] { return F4COORD(random() % 11, random() % 11); };
  for (int i = 0; i < 1000; ++i) {
    const BEZIER_PIECE piece{3, {F4COORD(0, 0), inner(), inner(), F4COORD(10, 10)}};
    const double y = bezier_piece_value(piece, 5, nullptr);
    ASSERT_TRUE(y >= 0 && y <= 10) << y;
  }
}

}  // namespace
}  // namespace tevk
