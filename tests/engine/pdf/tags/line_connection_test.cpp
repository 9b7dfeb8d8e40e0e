/*
 * Checks connect_lines, which looks for the free room that joins two lines of a paragraph, past an
 * obstacle, and gives nothing where there is no way through. It also returns the box of the second
 * line, which may have been widened to meet that room.
 */
#include "engine/pdf/tags/line_connection.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

TEST(LineConnection, GoesRoundWhatLiesBetweenLines) {
  const I2BOX paragraph(0, 0, 300, 100), first(0, 0, 300, 30), second(0, 60, 200, 90);
  // The room reaches from the bottom of the first line, 30, to the top of the second, 60, and
  // stays 5 clear of an obstacle: one that ends at 50 lets it begin at 55. Past a rule that ends
  // at 250 it runs from 255 to 300, so the second line is widened from 200 to 300 to touch it.
  const struct {
    const char* what;
    tagRECT obstacle;
    std::optional<tagRECT> room;
    I2BOX below = {0, 60, 200, 90};
  } cases[] = {
      {"nothing", {}, tagRECT{0, 30, 200, 60}},
      {"a picture on the left", {0, 30, 50, 60}, tagRECT{55, 30, 200, 60}},
      {"a picture on the right", {150, 30, 300, 60}, tagRECT{0, 30, 145, 60}},
      {"a rule across both lines", {0, 40, 300, 45}, std::nullopt},
      {"a rule that ends before the margin", {0, 40, 250, 45}, tagRECT{255, 30, 300, 60}, {0, 60, 300, 90}},
  };
  for (const auto& c : cases) {
    const auto joined = connect_lines(first, second, paragraph, TRGV_Shape(c.obstacle));
    ASSERT_EQ(joined.has_value(), c.room.has_value()) << c.what;
    if (!joined) continue;
    EXPECT_EQ(joined->room, *c.room) << c.what;
    EXPECT_EQ(joined->second, c.below) << c.what;
  }
  // In the next column the room lies between the lines, from 100 to 150, and spans the height of
  // both.
  const auto next_column = connect_lines({0, 200, 100, 230}, {150, 0, 250, 30}, paragraph, {});
  ASSERT_TRUE(next_column);
  EXPECT_EQ(next_column->room, (tagRECT{100, 0, 150, 230}));
}

}  // namespace
}  // namespace tevk
