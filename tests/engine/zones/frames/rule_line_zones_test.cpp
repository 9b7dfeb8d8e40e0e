/*
 * Checks how frames on a page are reconciled with each other and with the lines beside them. Each
 * test puts frames and lines on a fresh page, lets add_rulelines or
 * remove_line_zones_from_frame_boundaries change it in place, and reads the page back. The last
 * test instead asks how a rectangle that is no frame yet would lie among the zones.
 */
#include "engine/zones/frames/rule_line_zones.h"

#include <gtest/gtest.h>

#include "tests/engine/zones/drawn_page.h"

namespace tevk {
namespace {

using Styles = std::array<SideStyle, 4>;
constexpr SideStyle kNone = SideStyle::None, kSingle = SideStyle::Single, kDouble = SideStyle::Double;

CELL_INFO frame_with(const tagRECT& rect, SideStyle style) {
  CELL_INFO frame;
  frame.rect = rect;
  frame.colour = kWhite;
  frame.side_styles.fill(style);
  // A frame without a style has sides of width 0, so a width that appears after merging must come
  // from the distance between the frames.
  frame.side_widths.fill(style == kNone ? 0 : 3);
  return frame;
}

// Sides 26 apart are merged, but 30 at the bottom (530 against 500) keeps the frames separate. Two
// single borders give a double one of the old width 3. A rim without lines leaves the style single
// and makes the side as wide as the rim: 100 - 74 = 26.
TEST(RuleLineZones, NestedFramesCloseToEachOtherAreOne) {
  struct {
    tagRECT second;
    SideStyle style;
    int frames;
    SideStyle merged;
    int width;
  } cases[] = {
      {{74, 74, 526, 526}, kSingle, 1, kDouble, 3},    // around
      {{126, 126, 474, 474}, kSingle, 1, kDouble, 3},  // inside
      {{74, 74, 526, 526}, kNone, 1, kSingle, 26},     // a coloured rim
      {{74, 74, 526, 530}, kSingle, 2, kSingle, 3},
  };
  for (const auto& c : cases) {
    DrawnPage page;
    page.AppendFrame(frame_with({100, 100, 500, 500}, kSingle));
    page.AppendFrame(frame_with(c.second, c.style));
    add_rulelines(page);
    EXPECT_EQ(page.FrameCount(), c.frames) << c.second.left;
    EXPECT_EQ(page.Frame(0).side_styles[kLeft], c.merged) << c.second.left;
    EXPECT_EQ(page.Frame(0).side_widths[kBottom], c.width) << c.second.left;
  }
}

TEST(RuleLineZones, SidesWithTwoLinesAreDouble) {
  DrawnPage page;
  page.AppendFrame(frame_with({100, 100, 500, 500}, kSingle));
  page.AppendLine(line_between(100, 100, 100, 500));
  // 380 of the side's 400 are enough for a second line, whereas the 200 at the top are not.
  page.AppendLine(line_between(110, 110, 110, 490));
  page.AppendLine(line_between(100, 100, 500, 100));
  page.AppendLine(line_between(100, 110, 300, 110));  // half of the side
  add_rulelines(page);
  EXPECT_EQ(page.Frame(0).side_styles, (Styles{kDouble, kSingle, kSingle, kSingle}));
}

TEST(RuleLineZones, LinesJustInsideOfFramesGo) {
  DrawnPage page;
  page.AppendFrame(frame_with({100, 100, 500, 500}, kSingle));
  page.AppendFrame(frame_with({90, 90, 510, 510}, kSingle));
  // Both frames contain this line near their top, yet it may be removed once only; a second
  // removal would take one of the two that must stay.
  page.AppendLine(line_between(110, 101, 490, 101));  // in both
  page.AppendLine(line_between(90, 110, 90, 490));    // on the border
  page.AppendLine(line_between(110, 300, 490, 300));
  remove_line_zones_from_frame_boundaries(page);
  ASSERT_EQ(page.LineCount(), 2);
  EXPECT_EQ(page.Line(0).x1, 90);
  EXPECT_EQ(page.Line(1).y1, 300);
}

// Text that passes the side by one pixel, 501 against 500, already crosses it. For tables the
// largest gap decides: 10 means the rectangle is the table's own border, 80 is still near, and 101
// leaves it free.
TEST(RuleLineZones, TellHowAFrameWouldLie) {
  struct {
    ZONETYPE type;
    tagRECT zone;
    FrameFit fit;
  } cases[] = {{WT_FLOW, {120, 120, 480, 480}, FrameFit::free},
               {WT_FLOW, {120, 120, 501, 480}, FrameFit::crosses_zone},
               {WT_TABLE, {110, 110, 490, 490}, FrameFit::frames_table},
               {WT_TABLE, {180, 110, 490, 490}, FrameFit::near_table},
               {WT_TABLE, {201, 110, 490, 490}, FrameFit::free}};
  for (const auto& c : cases) {
    DrawnPage page;
    page.add_zone(c.type, {c.zone});
    EXPECT_EQ(frame_covers_rect(page, {100, 100, 500, 500}), c.fit) << c.zone.left << ' ' << c.zone.right;
  }
}

}  // namespace
}  // namespace tevk
