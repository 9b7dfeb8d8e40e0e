/*
 * Checks how a region collects the groups that lie in it from the page's open groups. Groups and
 * their outlines start on page_; collecting moves both into the region, sums their scores and sets
 * the region's flags, while the rest goes back to the page's list. The result is the score, or
 * nothing if the region got no groups.
 */
#include "engine/decomp/region_groups.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/region_trees.h"

namespace tevk {
namespace {

class RegionGroupsTest : public testing::Test {
 protected:
  RegionGroupsTest() { page_.set_box({0, 0, 1000, 1000}); }

  CHAR_GROUP& add_group(const I2BOX& box, int align_score = 0, bool is_hole = false) {
    POLY_STEP& outline = add_outline(page_, box);
    outline.set_flag(NodeFlag::hole, is_hole);
    CHAR_GROUP* group = group_init_from_outline(&outline);
    group->align_score = static_cast<int16_t>(align_score);
    page_.groups.append_at_end(group);
    return *group;
  }

  std::optional<int> collect(POLY_REGN& region, SmallGroups small) {
    // Built anew for each call from what the page still holds, so a test can collect twice for the
    // same region.
    OPEN_GROUPS groups(page_.groups, page_.box);
    return collect_region_groups(groups, region, small);
  }

  POLY_REGN page_;
};

TEST_F(RegionGroupsTest, ARegionGetsWhatLiesInIt) {
  POLY_REGN& text = add_region(page_, TEXT_REGN, {100, 100, 300, 200});
  CHAR_GROUP& outside = add_group({10, 110, 30, 130}, 100);
  CHAR_GROUP& first = add_group({110, 110, 130, 130}, 7);
  add_group({140, 110, 160, 130}, -20);
  // 7 - 20 = -13; the 100 of the group outside is not counted.
  EXPECT_EQ(collect(text, SmallGroups::refuse), -13);
  EXPECT_EQ(text.text_score, -13);
  EXPECT_EQ(text.groups.size(), 2u);
  // The outlines move with their groups and become children of the region.
  EXPECT_EQ(text.children.size(), 2u);
  EXPECT_EQ(first.outlines.front()->parent, &text);
  EXPECT_EQ(page_.groups.front(), &outside);
  EXPECT_EQ(outside.outlines.front()->parent, &page_);
}

TEST_F(RegionGroupsTest, SpecksAloneMakeNoText) {
  POLY_REGN& text = add_region(page_, TEXT_REGN, {100, 100, 300, 200});
  CHAR_GROUP& outside = add_group({10, 110, 30, 130});
  CHAR_GROUP& dot = add_group({110, 110, 113, 113});  // twelve steps
  // No value means that nothing was collected, which differs from the score of 0 further down.
  EXPECT_EQ(collect(text, SmallGroups::refuse), std::nullopt);
  // The refused dot is back on the page, with its outline, and can be collected by the next call.
  EXPECT_EQ(page_.groups.front(), &dot);
  EXPECT_EQ(page_.groups.back(), &outside);
  EXPECT_EQ(dot.outlines.front()->parent, &page_);
  EXPECT_EQ(collect(text, SmallGroups::accept), 0);
  EXPECT_EQ(text.groups.front(), &dot);
}

TEST_F(RegionGroupsTest, MostGroupsTellWhetherTextIsInverse) {
  POLY_REGN& text = add_region(page_, TEXT_REGN, {0, 0, 500, 500});
  // Two of the four groups are holes, which is no majority, so the text is not yet inverse.
  for (int i = 0; i < 4; ++i) add_group({10 + 30 * i, 10, 30 + 30 * i, 30}, 0, i < 2);
  collect(text, SmallGroups::refuse);
  EXPECT_FALSE(text.test_flags(RegionFlag::inverse));
  add_group({10, 50, 30, 70}, 0, true);
  // The region keeps its first four groups, so now three of five are holes.
  collect(text, SmallGroups::refuse);
  EXPECT_TRUE(text.test_flags(RegionFlag::inverse));
}

TEST_F(RegionGroupsTest, GroupsTurnWithTheTextAroundThem) {
  POLY_REGN& text = add_region(page_, TEXT_REGN, {0, 0, 500, 500});
  // Has to be set before collecting, as the groups take the direction from the region.
  text.set_flags(RegionFlag::vertical_text, true);
  CHAR_GROUP& group = add_group({10, 20, 30, 60});
  collect(text, SmallGroups::refuse);
  EXPECT_TRUE(group.flags.has(GroupFlag::vertical_text));
  // In vertical text the band runs across x: the group's left and right sides, 10 and 30, and not
  // 20 and 60.
  EXPECT_EQ(group.band_top, 10);
  EXPECT_EQ(group.band_bottom, 30);
}

}  // namespace
}  // namespace tevk
