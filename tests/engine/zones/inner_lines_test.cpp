/*
 * Checks which lines survive as rules once zones, frames and the page's edge are considered. The
 * fixture puts a single line on the page, runs remove_inner_lines and returns the remaining pieces
 * as text, so an expectation shows cuts, shifts and removals at once. Zones and frames stay on the
 * page from one call to the next, and some tests depend on that.
 */
#include "engine/zones/inner_lines.h"

#include <gtest/gtest.h>

#include <string>

#include "tests/engine/zones/drawn_page.h"

namespace tevk {
namespace {

class InnerLines : public testing::Test {
 protected:
  // Replaces the lines of the page and writes each remaining piece as from-to@position, in the
  // page's order; an empty string means that nothing is left. Whatever kind the line had, a piece
  // that stays must have become a Rule.
  std::string lines_left_of(const RLINE& line) {
    page.DeleteLines();
    page.AppendLine(line);
    remove_inner_lines(page);
    std::string text;
    for (const RLINE& left : page.Lines()) {
      EXPECT_EQ(PageLineKind{left.kind}, PageLineKind::Rule);
      const bool across = left.is_horizontal();
      text += text.empty() ? "" : " ";
      text += std::to_string(across ? left.x1 : left.y1) + "-" + std::to_string(across ? left.x2 : left.y2) + "@" +
              std::to_string(across ? left.y1 : left.x1);
    }
    return text;
  }
  /// The same line along the rows and along the columns. Zones and frames must be mirrored as well.
  std::string lines_left_of(int from, int to, int side, int width = 3) {
    const std::string across = lines_left_of(line_between(from, side, to, side, width));
    EXPECT_EQ(lines_left_of(line_between(side, from, side, to, width)), across);
    return across;
  }
  DrawnPage page;
};

TEST_F(InnerLines, OnAnEmptyPageLongOnesStay) {
  EXPECT_EQ(lines_left_of(100, 900, 500), "100-900@500");
  EXPECT_EQ(lines_left_of(100, 176, 500), "100-176@500");
  EXPECT_EQ(lines_left_of(100, 175, 500), "") << "a quarter of an inch";
  EXPECT_EQ(lines_left_of(100, 900, 20), "") << "at the page's edge";
  EXPECT_EQ(lines_left_of(100, 900, 500, 51), "") << "a bar";

  RLINE line = line_between(100, 500, 900, 500);
  for (const auto& [kind, left] : {std::pair(PageLineKind::Underline, ""), std::pair(PageLineKind::Leader, ""),
                                   std::pair(PageLineKind::Frame, "100-900@500")}) {
    line.kind = kind;
    EXPECT_EQ(lines_left_of(line), left) << static_cast<int>(kind);
  }
  line.kind = PageLineKind::Undefined;
  // The kind is reset first, so that the flag alone is the reason for the removal.
  line.flags.set(PageLineFlag::FrameSide);
  EXPECT_EQ(lines_left_of(line), "");
}

TEST_F(InnerLines, AreCutAtZones) {
  page.add_zone({300, 300, 600, 600});
  EXPECT_EQ(lines_left_of(100, 900, 500), "100-300@500 600-900@500");
  // The piece before the zone would run from 250 to 300, which is under the least length, so just
  // the other side stays.
  EXPECT_EQ(lines_left_of(250, 900, 500), "600-900@500");
  // A line on the zone's upper edge is not cut but moved up by 3, its own width.
  EXPECT_EQ(lines_left_of(line_between(100, 300, 900, 300)), "100-900@297") << "grazes the zone";

  page.FreeOCRZoneBuffer();
  page.add_zone(WT_FLOW, {{100, 300, 200, 600}, {400, 300, 500, 600}});  // two columns
  // The gap between the columns belongs to no part of the zone, so the line goes on there. The
  // piece from 50 to 100 is too short.
  EXPECT_EQ(lines_left_of(line_between(50, 450, 900, 450)), "200-400@450 500-900@450");
}

TEST_F(InnerLines, BecomeSidesOfFramesThatHaveNone) {
  CELL_INFO frame;
  frame.rect = {300, 300, 600, 600};
  page.AppendFrame(frame);
  // Through the middle of the frame the line is cut at the borders, and the inner piece stays a
  // line without becoming a side.
  EXPECT_EQ(lines_left_of(100, 900, 500), "100-300@500 600-900@500 300-600@500");
  EXPECT_EQ(page.Frame(0).side_styles[kTop], SideStyle::None);
  // The helper tries the line along the rows and then along the columns, so this one call supplies
  // both the top and the left side, each with the line's width of 5.
  EXPECT_EQ(lines_left_of(300, 600, 301, 5), "");
  for (const Side side : {kLeft, kTop}) {
    EXPECT_EQ(page.Frame(0).side_styles[side], SideStyle::Single);
    EXPECT_EQ(page.Frame(0).side_widths[side], 5);
  }
  EXPECT_EQ(page.Frame(0).side_styles[kBottom], SideStyle::None);
}

}  // namespace
}  // namespace tevk
