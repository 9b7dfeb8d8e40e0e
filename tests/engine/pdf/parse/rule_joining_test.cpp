/*
 * Checks how rules on a page are put together: pieces of one line are joined, close parallel lines
 * become a double line, and ends are moved to the line that crosses them. The functions change the
 * vector in place, and told() writes what is left as text to compare.
 */
#include "engine/pdf/parse/rule_joining.h"

#include <gtest/gtest.h>

#include <string>

namespace tevk {
namespace {

RLINE level_line(int from, int to, int y, int width = 3) {
  RLINE line;
  line.x1 = from;
  line.x2 = to;
  line.y1 = line.y2 = y;
  line.width = static_cast<uint16_t>(width);
  line.style = PageLineStyle::Simple;
  line.flags = PageLineFlag::Horizontal;
  return line;
}

std::string told(const std::vector<RLINE>& lines) {
  std::string text;
  for (const RLINE& line : lines) {
    text += std::to_string(line.x1) + "-" + std::to_string(line.x2) + "," + std::to_string(line.y1) +
            (line.style == PageLineStyle::Double ? " double " + std::to_string(line.width) : "") + "; ";
  }
  return text;
}

TEST(RuleJoining, MakesLinesOfTheirPieces) {
  const struct {
    std::vector<RLINE> lines;
    const char* joined;
  } cases[] = {
      {{level_line(0, 100, 50), level_line(110, 200, 54)}, "0-200,50; "},
      {{level_line(0, 100, 50), level_line(120, 200, 54)}, "0-100,50; 120-200,54; "},
      {{level_line(0, 100, 50), level_line(5, 95, 58)}, "0-100,54 double 11; "},
      {{level_line(0, 100, 50), level_line(0, 100, 65)}, "0-100,50; 0-100,65; "},
  };
  for (const auto& c : cases) {
    std::vector<RLINE> lines = c.lines;
    join_broken_lines(lines, 300);
    join_double_lines(lines);
    EXPECT_EQ(told(lines), c.joined);
  }
}

TEST(RuleJoining, EndsLinesAtThoseAcross) {
  std::vector<RLINE> lines{level_line(102, 500, 300), level_line(0, 0, 0, 4)};
  // Turns the second line into an upright one at 100, from 200 to 400. The level line begins at
  // 102 and is drawn out to 99; its other end meets nothing and stays at 500.
  lines[1].x1 = lines[1].x2 = 100;
  lines[1].y1 = 200;
  lines[1].y2 = 400;
  lines[1].flags = PageLineFlag::Vertical;
  snap_line_ends(lines, {}, nullptr);
  EXPECT_EQ(told({lines[0]}), "99-500,300; ");
}

}  // namespace
}  // namespace tevk
