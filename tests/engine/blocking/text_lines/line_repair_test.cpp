/*
 * Checks that repair_lines leaves sound lines alone, joins the two halves of a line and takes
 * exponents into the line they belong to. Each test builds its lines in a region and gives the
 * members rows and readings through read_line. Then repair runs the pass, and its return value is
 * compared with the number of merges expected.
 */
#include <gtest/gtest.h>

#include "engine/blocking/text_lines/line_assign.h"
#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

int repair(POLY_REGN& region) {
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&region);
  // No census runs in these tests, so the measures of the region are set by hand before the pass.
  blocking_of(region).size_hint = 30;
  blocking_of(region).min_height = 9;
  blocking_of(region).line_spacing = 60;
  return repair_lines(regions);
}

/// Gives the members rows and lets them be read.
void read_line(BK_LINE& line, std::u16string_view text) {
  std::size_t i = 0;
  for (CHAR_GROUP* member : line.members) {
    // Rows are counted downward: a member from 70 to 100 gets base 100, second 107, mean 70 and
    // top 60.
    const int height = member->box.height();
    member->rows = {.base = member->box.bottom,
                    .second = static_cast<int16_t>(member->box.bottom + height / 4),
                    .mean = member->box.top,
                    .top = static_cast<int16_t>(member->box.top - height / 3)};
    // The text repeats along the line, so u"x2ab" over twelve members reads x at the first, fifth
    // and ninth.
    read_as(text[i++ % text.size()], member);
  }
}

TEST(LineRepairTest, LeavesSoundTextAlone) {
  BlockRegion region;
  for (int bottom : {100, 160, 220}) read_line(region.add_line({.bottom = bottom}), u"text");
  EXPECT_EQ(repair(region), 0);
  EXPECT_EQ(region.text_lines.size(), 3u);
}

TEST(LineRepairTest, MergesTheHalvesOfALine) {
  BlockRegion region;
  read_line(region.add_line({.count = 10}), u"text");
  read_line(region.add_line({.left = 400, .bottom = 102, .count = 10}), u"text");
  EXPECT_EQ(repair(region), 1);
  ASSERT_EQ(region.text_lines.size(), 1u);
  EXPECT_EQ(region.bk_line(0).members.size(), 20u);
}

TEST(LineRepairTest, TellsExponentsFromText) {
  // Exponents stand in the gaps of "x x x x" above the middle of the text.
  BlockRegion region;
  // The exponents cover rows 63 to 78 and start at 122, 167, 212 and 257. They share the pitch of
  // 45 with the text, so each one falls into a gap of its own.
  read_line(region.add_line({.left = 122, .bottom = 78, .count = 4, .width = 12, .height = 15, .pitch = 45}), u"2");
  read_line(region.add_line({.count = 12, .width = 20, .pitch = 45}), u"x2ab");
  EXPECT_EQ(repair(region), 1);
  ASSERT_EQ(region.text_lines.size(), 1u);
  int exponents = 0;
  for (const CHAR_GROUP* member : region.bk_line(0).members) exponents += member->flags.has(GroupFlag::superscript);
  EXPECT_EQ(exponents, 4);
  // Twelve members of the text and four exponents make 16.
  EXPECT_EQ(region.bk_line(0).members.size(), 16u);
}

}  // namespace
}  // namespace tevk
