/*
 * Checks the box and point arithmetic: when boxes touch or overlap, how they are joined, and how
 * they turn with the page.
 */
#include "host/base/geometry.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

// Sharing a side or a corner is touching but no overlap, unless one box has no height: such a line
// overlaps even on the side itself. Both relations are tested in both directions, as they must be
// symmetrical.
TEST(GeometryTest, BoxesThatMeetTouchAndOnlyFlatOnesOverlap) {
  const I2BOX page(10, 10, 20, 20);
  const struct {
    const char* what;
    I2BOX box;
    bool touches, overlaps;
  } cases[] = {
      {"common area", {15, 15, 30, 30}, true, true},
      {"inside", {12, 12, 13, 13}, true, true},
      {"common side", {20, 10, 30, 20}, true, false},
      {"common corner", {20, 20, 30, 30}, true, false},
      {"gap", {21, 10, 30, 20}, false, false},
      {"line of no height inside", {5, 15, 30, 15}, true, true},
      {"line of no height on the side", {5, 20, 30, 20}, true, true},
      {"line of no height below", {5, 21, 30, 21}, false, false},
      {"empty", {}, false, false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(page.touches(c.box), c.touches) << c.what;
    EXPECT_EQ(c.box.touches(page), c.touches) << c.what;
    EXPECT_EQ(page.overlaps(c.box), c.overlaps) << c.what;
    EXPECT_EQ(c.box.overlaps(page), c.overlaps) << c.what;
  }
}

// Joining a point to an empty box gives just that point, without stretching it to the origin.
TEST(GeometryTest, AnEmptyBoxIsNeutralWhenJoined) {
  I2BOX box;
  box |= I2COORD(5, -3);
  EXPECT_EQ(box, I2BOX(5, -3, 5, -3));
  box |= I2BOX();
  EXPECT_EQ(box, I2BOX(5, -3, 5, -3));
  EXPECT_FALSE(I2BOX().contains(I2COORD(0, 0)));
}

TEST(GeometryTest, FourQuarterTurnsOfThePageRestoreEverything) {
  const I2COORD upright(200, 300), lying(300, 200);
  const I2COORD point(20, 50);
  const I2BOX box(10, 20, 60, 90);
  // A turn to the right takes (x, y) to (height - y, x): 300 - 50 = 250, and 20.
  EXPECT_EQ(point.rotate_right(upright), I2COORD(250, 20));
  EXPECT_EQ(box.rotate_right(upright), I2BOX(210, 10, 280, 60));
  EXPECT_EQ(point.rotate_right(upright).rotate_left(lying), point);
  // Each turn swaps width and height, so the page size passed must alternate between upright and
  // lying.
  EXPECT_EQ(box.rotate_right(upright).rotate_right(lying).rotate_right(upright).rotate_right(lying), box);
  EXPECT_EQ(F4COORD(point).rotate_right(upright), F4COORD(point.rotate_right(upright)));
}

}  // namespace
}  // namespace tevk
