/*
 * Checks page_line_clear_of_noise with one marked cell and lines that cross it or pass by.
 */
#include "engine/lines/page/line_course.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

TEST(LineCourseTest, ALineMeetsNoiseWhereItCrossesAMarkedCell) {
  MapBuffer noise(10, 10);
  // A cell is 8 pixels wide and high, so this one covers 40 to 47 both ways: rows 39 and 48 just
  // miss it.
  noise.map().set(5, 5, cell::speck);
  const struct {
    int x1, y1, x2, y2;
    bool is_clear;
  } cases[] = {
      {0, 44, 79, 44, false}, {0, 39, 79, 39, true}, {0, 48, 79, 48, true},
      {40, 79, 40, 0, false}, {0, 0, 79, 79, false}, {0, 79, 30, 0, true},
  };
  for (const auto& [x1, y1, x2, y2, is_clear] : cases) {
    RLINE line;
    set_course(line, Axis::horizontal, {x1, y1, x2, y2});
    EXPECT_EQ(page_line_clear_of_noise(line, noise.map()), is_clear) << x1 << ' ' << y1;
  }
}

}  // namespace
}  // namespace tevk
