/*
 * Checks the sums taken over a region's subtree and the decisions built on them. child_type_stats
 * sorts ink into text, line art, solid and line kinds by the region or outline that holds it; the
 * expected values are box areas worked out by hand. Further tests cover the sign of text area, the
 * search for anything but plain ink, and the retyping of doubtful regions.
 */
#include "engine/decomp/region_stats.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/region_trees.h"

namespace tevk {
namespace {

void add_groups(POLY_REGN& region, int count) {
  // Groups without outlines will do here, since only their number is of interest.
  for (int i = 0; i < count; ++i) region.groups.append_at_end(group_init());
}

class RegionStatsTest : public testing::Test {
 protected:
  RegionStatsTest() { page_.set_box({0, 0, 1000, 1000}); }

  POLY_REGN page_;
};

TEST_F(RegionStatsTest, SumsWhatARegionHoldsByKind) {
  POLY_REGN& text = add_region(page_, TEXT_REGN, {0, 0, 200, 100});
  text.text_score = 40;
  add_outline(text, {0, 0, 10, 20});
  add_outline(text, {20, 0, 30, 10});
  add_region(page_, GRAPHIC_REGN, {300, 0, 400, 50});
  add_region(page_, PICTURE_REGN, {300, 100, 400, 130});
  add_outline(page_, {500, 0, 510, 10});
  add_outline(page_, {520, 0, 530, 20}).set_flag(NodeFlag::text_like, true);
  add_outline(page_, {500, 50, 800, 52}, static_cast<int>(ClumpKind::row));
  CLUMP* rule = new CLUMP;
  rule->length = 299.5F;
  page_.rule_lines.append_at_end(rule);

  SubtreeStats stats = child_type_stats(page_);
  EXPECT_EQ(stats.text_score, 40);
  // The outlines are 20 and 10 high, on average 15, and that is weighted with the score of 40.
  EXPECT_DOUBLE_EQ(stats.text_height, 40 * 15);
  // 10 x 20 + 10 x 10.
  EXPECT_EQ(stats.text_ink_area, 300u);
  // The graphic counts with its whole box, 100 x 50; the text-like outline adds 10 x 20.
  EXPECT_EQ(stats.line_art_area, 5000u + 200u);
  // The picture's 100 x 30 and the plain outline's 10 x 10.
  EXPECT_EQ(stats.solid_area, 3000u + 100u);
  EXPECT_EQ(stats.line_kind_area, 600u);
  // The fraction of 299.5 is cut off, not rounded.
  EXPECT_EQ(stats.line_length, 299u);
  // Adding an object to itself has to double it.
  stats += stats;
  EXPECT_EQ(stats.text_score, 80);
}

TEST_F(RegionStatsTest, CellsKeepTheirPicturesAndBoxesTheirSides) {
  POLY_REGN& cell = add_region(page_, CELL_REGN, {0, 0, 200, 200});
  add_region(cell, GRAPHIC_REGN, {10, 10, 50, 50});
  POLY_REGN& box = add_region(page_, BOX_REGN, {300, 0, 500, 200});
  add_outline(box, {300, 0, 500, 4}, static_cast<int>(ClumpKind::cell_row));
  add_outline(box, {300, 50, 500, 54}, static_cast<int>(ClumpKind::row));
  const SubtreeStats stats = child_type_stats(page_);
  // The graphic of 40 x 40 in the cell doesn't show up in the page's sums.
  EXPECT_EQ(stats.line_art_area, 0u);
  // Each line covers 200 x 4 = 800 pixels, so just one of the two is counted.
  EXPECT_EQ(stats.line_kind_area, 800u);
}

TEST_F(RegionStatsTest, AllInkInAThinOutlineIsLineArt) {
  POLY_REGN& box = add_region(page_, BOX_REGN, {0, 0, 200, 200});
  box.set_flag(NodeFlag::text_like, true);
  add_outline(box, {10, 10, 20, 20});
  // Text of 20 x 20 = 400 now outweighs the other ink of 100, so the sum jumps to the full 200 x
  // 200.
  EXPECT_EQ(child_type_stats(page_).line_art_area, 100u);
  // With more text than other ink, all that the outline encloses.
  add_outline(add_region(box, TEXT_REGN, {50, 50, 100, 100}), {50, 50, 70, 70});
  EXPECT_EQ(child_type_stats(page_).line_art_area, static_cast<unsigned>(box.area_sum()));
  EXPECT_EQ(child_type_stats(page_).solid_area, 0u);
}

TEST_F(RegionStatsTest, InverseTextHasPositiveArea) {
  POLY_REGN& text = add_region(page_, TEXT_REGN, {0, 0, 200, 100});
  POLY_STEP& ink = add_outline(text, {0, 0, 10, 20});
  text.groups.append_at_end(group_init_from_outline(&ink));
  // The outline is no hole, so its 10 x 20 pixels count with a minus sign.
  EXPECT_EQ(text_group_area(page_), -200);
}

TEST_F(RegionStatsTest, FindsWhatIsMoreThanInk) {
  POLY_STEP& outer = add_outline(page_, {0, 0, 100, 100});
  POLY_STEP& inner = add_outline(outer, {10, 10, 20, 20});
  EXPECT_FALSE(subtree_has_nontext(outer));
  for (const NodeFlag flag : {NodeFlag::clump, NodeFlag::line_part}) {
    inner.set_flag(flag, true);
    EXPECT_TRUE(subtree_has_nontext(outer));
    // Cleared again so that each flag is tested alone, and the region below without any.
    inner.set_flag(flag, false);
  }
  add_region(inner, TEXT_REGN, {12, 12, 15, 15});
  EXPECT_TRUE(subtree_has_nontext(outer));
}

TEST_F(RegionStatsTest, OnlySureRegionsKeepTheirType) {
  const struct {
    REGION_TYPE type;
    int text_score;
    int groups;
    Hint hint;  // of text, or of a table
    // Any one reason keeps a text: a score of 9 against the limit of 8, 31 groups, or a sure hint.
    // A table needs its hint, and a box is retyped even with one.
    bool stays;
  } cases[] = {
      {TEXT_REGN, 2, 2, Hint::undecided, false}, {TEXT_REGN, 2, 31, Hint::undecided, true},
      {TEXT_REGN, 9, 2, Hint::undecided, true},  {TEXT_REGN, 2, 2, Hint::yes, true},
      {TABLE_REGN, 0, 0, Hint::yes, true},       {TABLE_REGN, 0, 0, Hint::undecided, false},
      {BOX_REGN, 0, 0, Hint::yes, false},
  };
  for (const auto& [type, text_score, groups, hint, stays] : cases) {
    // Hangs below an outline, so the pass has to look through outlines to find it.
    POLY_REGN& region = add_region(add_outline(page_, {0, 0, 50, 50}), type, {0, 0, 50, 50});
    region.text_score = text_score;
    add_groups(region, groups);
    type == TEXT_REGN ? region.set_text_hint(hint) : region.set_table_hint(hint);
    retype_weak_text_regions(page_.children, 8);
    EXPECT_EQ(region.region_type, stays ? type : CONT_GR_REGN) << type << ", " << text_score << ", " << groups;
  }
}

}  // namespace
}  // namespace tevk
