/*
 * Draws strokes as filled rectangles and checks that ImgSearchLine reports just those whose
 * direction, length and thickness fit the search.
 */
#include "host/image/shapes/line_search.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

TEST(LineSearchTest, StrokesOfTheWantedSizeAreFoundInTheirDirection) {
  CImage ink(200, 100, 1);
  for (const tagRECT& rect : {tagRECT{10, 20, 110, 23}, tagRECT{150, 10, 152, 70}, tagRECT{20, 60, 50, 90}}) {
    ink.SetRect(rect);
  }
  // Overlaps the first stroke in two of its three rows, so both must come back as one line from
  // column 10 to 139.
  ink.SetRect(tagRECT{110, 21, 140, 24});  // the line goes on a little lower
  const struct {
    LineSearch search;
    // A line is x1, y1, x2, y2 and width. Ends are inclusive and width is the thickness less one,
    // so three rows give 2.
    std::vector<std::vector<int>> lines;
  } cases[] = {
      {{.least_length = 40}, {{10, 21, 139, 21, 2}}},
      {{.vertical = true, .least_length = 40}, {{150, 10, 150, 69, 1}}},
      {{.vertical = true, .least_length = 25, .most_length = 50}, {{34, 60, 34, 89, 29}}},
      {{.vertical = true, .least_length = 25, .most_width = 8}, {{150, 10, 150, 69, 1}}},
  };
  for (const auto& c : cases) {
    std::vector<std::vector<int>> lines;
    for (const RECLINE& line : ImgSearchLine(ink, c.search)) {
      lines.push_back({line.x1, line.y1, line.x2, line.y2, line.width});
    }
    EXPECT_EQ(lines, c.lines);
  }
}

}  // namespace
}  // namespace tevk
