/*
 * Checks which groups are taken away as parts of rule lines and which stay as characters. A test
 * draws the ink, tells the host page of the lines with line(), which draws nothing, and then calls
 * mark(). That traces the ink, makes a group of each outline, attaches a copy of the image to the
 * host and returns the corners of the groups that are left.
 */
#include "engine/decomp/groups/line_parts.h"

#include <gtest/gtest.h>

#include "engine/model/groups/char_group.h"
#include "host/page/page.h"
#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

/// Ink on a page with rule lines, where each outline is a character group.
class RuledPage : public TracedPage {
 public:
  RuledPage() : TracedPage(1000, 800) {}
  // region is set by mark(), so that has to run before the page goes.
  ~RuledPage() { group_list_clear(region->groups); }

  void line(int x1, int y1, int x2, int y2, int width) {
    RLINE line;
    line.x1 = x1, line.y1 = y1, line.x2 = x2, line.y2 = y2;
    line.width = static_cast<uint16_t>(width);
    line.flags = x2 - x1 > y2 - y1 ? PageLineFlag::Horizontal : PageLineFlag::Vertical;
    host.AppendLine(line);
  }

  /// The top left corners of the groups that are left over.
  std::vector<std::pair<int, int>> mark() {
    region = &trace();
    for (POLY_BASE* outline : region->children) {
      outline->set_flag(NodeFlag::clump, true);
      region->groups.append_at_end(group_init_from_outline(as_chain(outline)));
    }
    host.Attach(kBilevelImage, std::make_unique<CImage>(image));
    mark_line_part_clumps(*region, host);
    std::vector<std::pair<int, int>> corners;
    for (const CHAR_GROUP* group : region->groups) corners.emplace_back(group->box.left, group->box.top);
    return corners;
  }

  CPage host;
  POLY_REGN* region = nullptr;
};

using Corners = std::vector<std::pair<int, int>>;

TEST(LinePartsTest, DashesOfALineAreNoCharacters) {
  RuledPage page;
  for (int x = 100; x < 700; x += 30) page.ink(x, 300, 20, 3);
  page.ink(200, 270, 20, 28);  // a character on the line
  page.ink(800, 300, 20, 3);   // a dash beyond its end
  page.line(100, 301, 700, 301, 3);
  EXPECT_EQ(page.mark(), Corners({{200, 270}, {800, 300}}));
  EXPECT_TRUE(page.at(100, 300).test_flag(NodeFlag::line_part));
  EXPECT_FALSE(page.at(100, 300).test_flag(NodeFlag::clump));
}

// Both bars are 14 high around the line and have a spur reaching 20 above and 20 below. The spur
// of 2 goes with the line; with the one of 12 the group stays, at left 100 + 20 * 12 = 340.
TEST(LinePartsTest, WhatLiesUnderAThickLineBelongsToIt) {
  RuledPage page;
  for (int spur : {2, 12}) {
    const int left = 100 + 20 * spur;
    page.ink(left, 290, 80, 14);
    page.ink(left + 30, 270, spur, 54);
  }
  page.line(100, 297, 700, 297, 12);
  EXPECT_EQ(page.mark(), Corners({{340, 270}}));
}

// The first dot lies on the line, in a place left free of dashes, but 6 pixels above a stem, and
// so it stays. The second stands 46 beyond the end of the upright line, again 6 above its stem.
TEST(LinePartsTest, DotsStayWithTheirLetters) {
  RuledPage page;
  for (int x = 100; x < 700; x += 30) {
    if (x != 310) page.ink(x, 301, 20, 3);
  }
  page.ink(310, 298, 9, 8);
  page.ink(310, 312, 9, 40);
  page.line(100, 302, 700, 302, 3);

  for (int y = 400; y < 600; y += 30) page.ink(799, y, 3, 20);
  page.ink(796, 646, 8, 8);
  page.ink(794, 660, 12, 40);
  page.line(800, 400, 800, 600, 3);
  EXPECT_EQ(page.mark(), Corners({{310, 298}, {310, 312}, {796, 646}, {794, 660}}));
}

}  // namespace
}  // namespace tevk
