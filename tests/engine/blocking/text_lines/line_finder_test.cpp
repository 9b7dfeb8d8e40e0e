/*
 * Checks how a finder sorts groups by height into its cells, how it splits wide groups while it
 * holds them, and which rows region_height_census gives to small parts such as dots. fill moves
 * the groups out of the region, and output puts them back, so the tests compare the counts before
 * and after.
 */
#include "engine/blocking/text_lines/line_finder.h"

#include <gtest/gtest.h>

#include "engine/blocking/text_lines/band_assignment.h"
#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

TEST(LineFinderTest, SortsGroupsByTheirHeight) {
  BlockRegion region({BlockRow{}});  // twenty blocks, 30 high
  // With 30 as the usual height, 2 counts as tiny and 11 as small. The heights 12 and 57 join the
  // twenty blocks as normal, which makes 22, and 58 and 601 are big.
  for (int height : {2, 11, 12, 57, 58, 601}) {
    region.groups.append_at_end(block({1000, 100, 1010, 100 + height}));
  }
  LINE_FINDER finder({0, 0, 2000, 800}, 300);
  EXPECT_EQ(finder.fill(region.groups), 30);
  EXPECT_TRUE(region.groups.empty());
  std::array<std::size_t, 4> counts{};
  for (const FINDER_CELL& cell : finder.cells) {
    counts[0] += cell.groups->tiny.size();
    counts[1] += cell.groups->small.size();
    counts[2] += cell.groups->normal.size();
    counts[3] += cell.groups->big.size();
  }
  EXPECT_EQ(counts, (std::array<std::size_t, 4>{1, 1, 22, 2}));
  finder.output(region.groups);
  EXPECT_EQ(region.groups.size(), 26u);
}

TEST(LineFinderTest, PiecesOfWideGroupsStayInTheFinder) {
  BlockRegion region({BlockRow{.count = 10, .height = 20}});
  // The group is 100 wide where text is 20 high, which gives 5 pieces. output returns the whole
  // group and not its pieces, so 11 groups come back.
  region.groups.append_at_end(block({1000, 80, 1100, 100}));
  LINE_FINDER finder({0, 0, 2000, 800}, 300);
  EXPECT_EQ(finder.fill(region.groups), 20);
  EXPECT_EQ(finder.split_count, 5);
  finder.output(region.groups);
  EXPECT_EQ(region.groups.size(), 11u);
}

TEST(LineFinderTest, SmallPartsReachOverTheirCharacter) {
  // The letter covers rows 70 to 100. A part at 55 to 61 above it gets the band 55 to 100, which
  // covers both, and one at 105 to 111 gets 70 to 111. Beside the letter, or 18 rows below it
  // instead of 5, a part keeps its own rows.
  struct {
    const char* name;
    I2BOX part;
    int top;
    int bottom;
  } cases[] = {
      {"dot over a letter", {705, 55, 711, 61}, 55, 100},
      {"dot beside a letter", {716, 80, 722, 86}, 80, 86},
      {"dot below", {705, 105, 711, 111}, 70, 111},
      {"dot far below", {705, 118, 711, 124}, 118, 124},
  };
  for (const auto& test : cases) {
    BlockRegion region({BlockRow{}});
    CHAR_GROUP* part = block(test.part);
    region.groups.append_at_end(block({700, 70, 712, 100}));
    region.groups.append_at_end(part);
    ISLIST<POLY_REGN> regions;
    regions.append_at_end(&region);
    region_height_census(regions, 300);
    EXPECT_EQ(part->band_top, test.top) << test.name;
    EXPECT_EQ(part->band_bottom, test.bottom) << test.name;
    EXPECT_EQ(blocking_of(region).size_hint, 30);
    EXPECT_EQ(blocking_of(region).min_height, 12);
  }
}

TEST(LineFinderTest, AnEllipsisAboveCapitalsIsNoAccent) {
  BlockRegion region({BlockRow{}});
  CHAR_GROUP* dot = region.add({105, 55, 111, 61});
  // The band already starts above the dot's own top of 55. The census must keep that, and must not
  // stretch the band down over the capitals.
  dot->band_top = 31;  // of the text beside it
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&region);
  region_height_census(regions, 300);
  EXPECT_EQ(dot->band_top, 31);
  EXPECT_EQ(dot->band_bottom, 61);
}

}  // namespace
}  // namespace tevk
