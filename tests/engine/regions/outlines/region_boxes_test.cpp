/*
 * Checks how regions get their boxes from what they hold, how text regions are numbered and what
 * destroying a region takes with it. Most tests spoil a box, empty a line or set a flag, run the
 * boxing step and then read lines, regions and page lists. References taken before the step are
 * read after it, so those objects have to outlive it.
 */
#include "engine/regions/outlines/region_boxes.h"

#include <gtest/gtest.h>

#include "engine/blocking/region_tree.h"
#include "engine/regions/pdf_region_order.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

// Takes away the letters of line i, counted from 0, but leaves the line in the region. The region
// must have more than i lines.
void empty_line(POLY_REGN& region, int i) {
  const TEXT_LINE* line = region.text_lines.front();
  for (; i > 0; --i) line = region.text_lines.next_of(line);
  group_list_clear(bk_line_of(*line)->members);
}

TEST(RegionBoxesTest, TextIsBoxedRoundItsLetters) {
  TextPage text;
  POLY_REGN& region = text.add_paragraph({100, 100}, 895, 3);
  // A wrong box, so that the right one can come from the letters alone: they span x 100 to 995 and
  // y 100 to 210, and a pixel is added on each side.
  region.set_box({0, 0, 2000, 2000});
  boxup_text_regions(text.page);
  EXPECT_EQ(region.as_rectangle(), I2BOX(99, 99, 996, 211)) << "with a margin of a pixel";
  EXPECT_EQ(region.text_score, 3 * 36);
  const TEXT_LINE& line = *region.text_lines.front();
  EXPECT_EQ(line.box, I2BOX(99, 99, 996, 131));
  EXPECT_EQ(line.outer_left, 99);
  EXPECT_EQ(line.aligned_right, 996);
}

TEST(RegionBoxesTest, LinesKeepToTheRegionAroundThem) {
  TextPage text;
  POLY_REGN& zone = add_region(text.root, CONT_REGN, {100, 100, 500, 400});
  POLY_REGN& neighbour = add_region(text.root, CONT_REGN, {0, 130, 500, 400});
  POLY_REGN& region = text.add_text({{100, 100, 195, 130}}, &zone);
  const I2BOX& line = region.text_lines.front()->box;
  boxup_text_regions(text.page);
  EXPECT_EQ(line, I2BOX(99, 99, 196, 131));
  // The line's box keeps its margin at 99, but the limit for widening stops at the zone's side,
  // 100.
  EXPECT_EQ(region.text_lines.front()->outer_left, 100);
  EXPECT_FALSE(region.test_flags(RegionFlag::trimming)) << "it was cut at the zone's side";

  neighbour.set_flags(RegionFlag::keeps_box, true);
  boxup_text_regions(text.page);
  EXPECT_EQ(line.bottom, 130) << "the neighbour keeps its box";
  zone.set_flags(RegionFlag::keeps_box, true);
  boxup_text_regions(text.page);
  // The top left corner is now held to the zone's. The bottom is back at 131 although the
  // neighbour's flag is still set.
  EXPECT_EQ(line, I2BOX(100, 100, 196, 131)) << "the zone itself does";
}

TEST(RegionBoxesTest, RegionsWithoutLettersLeaveTheirContentBehind) {
  TextPage text;
  POLY_REGN& graphic = text.add_other(GRAPHIC_REGN, {0, 1000, 500, 1500});
  POLY_REGN& lost = text.add_paragraph({100, 100}, 95, 1);
  POLY_REGN& in_graphic = text.add_text({{100, 1100, 195, 1130}}, &graphic);
  POLY_REGN& hinted = text.add_paragraph({100, 2000}, 95, 1);
  hinted.set_text_hint(Hint::yes);
  POLY_REGN& shorter = text.add_paragraph({100, 2500}, 95, 3);
  TextPage::add_rule(lost, ClumpKind::column, {90, 100, 92, 200});
  const POLY_BASE* outline = lost.children.front();
  for (POLY_REGN* region : {&lost, &in_graphic, &hinted, &shorter}) empty_line(*region, 0);

  boxup_text_regions(text.page);
  // The first region and the one in the graphic have left the list of texts. The hinted one stays
  // with no lines, and the last loses just its empty first line.
  EXPECT_EQ(text.line_counts(), (std::vector<int>{0, 2}));
  EXPECT_EQ(outline->parent, &text.root);
  EXPECT_EQ(text.root.rule_lines.size(), 1u);
  EXPECT_EQ(in_graphic.parent, &graphic);
}

TEST(RegionBoxesTest, UnderlinesJoinTheirLineOrBecomeRules) {
  TextPage text;
  POLY_REGN& region = text.add_paragraph({100, 100}, 895, 2, 100);
  // Starts 4 below the letters, which end at 130, so the line grows to take it in, down to 137.
  // The next one starts 30 below and becomes a rule. The third belongs to the root, not to the
  // text, and is left as it is.
  const CLUMP& underline = TextPage::add_rule(region, ClumpKind::underline, {150, 134, 600, 137});
  const CLUMP& far = TextPage::add_rule(region, ClumpKind::underline, {150, 160, 600, 163});
  const CLUMP& far_outside = TextPage::add_rule(text.root, ClumpKind::underline, {150, 165, 600, 168});
  boxup_text_regions(text.page);
  EXPECT_EQ(region.text_lines.front()->box.bottom, 137);
  EXPECT_EQ(underline.kind, ClumpKind::underline);
  EXPECT_EQ(far.kind, ClumpKind::row);
  EXPECT_EQ(far_outside.kind, ClumpKind::underline);
}

TEST(RegionBoxesTest, PartsOfARowHaveOneBox) {
  TextPage text;
  POLY_REGN& region = text.add_text({{100, 100, 295, 130}, {400, 110, 595, 140}, {100, 150, 595, 180}});
  boxup_text_regions(text.page);
  // The first two lines stand side by side, so the letters of both count: x 100 to 595 and y 100
  // to 140, plus the margin.
  EXPECT_EQ(region.text_lines.front()->box, I2BOX(99, 99, 596, 141));
  EXPECT_EQ(region.text_lines.back()->box.top, 149);

  region.text_lines.front()->flags.set(TextLineFlag::single_group);
  boxup_text_regions(text.page);
  EXPECT_EQ(region.text_lines.front()->box, I2BOX(99, 99, 296, 131));
}

TEST(RegionBoxesTest, OtherRegionsGetOneLine) {
  TextPage text;
  POLY_REGN& graphic = text.add_other(GRAPHIC_REGN, {100, 100, 200, 200});
  graphic.set_box({0, 0, 500, 500});
  POLY_REGN& box = add_region(text.root, BOX_REGN, {600, 0, 700, 100});
  POLY_REGN& empty = add_region(text.root, PICTURE_REGN, {800, 0, 900, 100});
  text.page.other_regions.append_at_end(&box);
  text.page.other_regions.append_at_end(&empty);
  // The picture pointed to is about to be dropped, and the pointer must be cleared along with it.
  graphic.right_neighbour = &empty;

  boxup_regions(text.page);
  EXPECT_EQ(text.page.other_regions.size(), 2u) << "a picture of nothing is gone";
  EXPECT_EQ(graphic.right_neighbour, nullptr);
  EXPECT_EQ(graphic.as_rectangle(), I2BOX(100, 100, 200, 200));
  EXPECT_EQ(box.text_lines.front()->box, box.box);
  EXPECT_EQ(box.text_lines.size(), 1u);
}

TEST(RegionBoxesTest, EqualNumbersAreOrderedByPlace) {
  TextPage text;
  POLY_REGN& last = text.add_text({{0, 0, 100, 30}});
  POLY_REGN& right = text.add_text({{500, 95, 600, 130}});
  POLY_REGN& lower = text.add_text({{0, 200, 100, 230}});
  POLY_REGN& left = text.add_text({{0, 100, 100, 130}});
  last.order_index = 7;
  // The tops of right and left, 95 and 100, are near enough to count as one row, so left comes
  // first and lower follows. The region with 7 comes after them although it stands highest on the
  // page. Just the numbers change, not the order of the list.
  for (POLY_REGN* region : {&right, &lower, &left}) region->order_index = 5;
  sort_regions_by_order(text.page.text_regions);
  EXPECT_EQ(left.order_index, 0);
  EXPECT_EQ(right.order_index, 1);
  EXPECT_EQ(lower.order_index, 2);
  EXPECT_EQ(last.order_index, 3);
  EXPECT_EQ(text.page.text_regions.front(), &last);
}

TEST(RegionTreeTest, DestroyedRegionsLeaveListsAndReferences) {
  TextPage text;
  POLY_REGN& graphic = text.add_other(GRAPHIC_REGN, {0, 0, 500, 500});
  text.add_text({{100, 100, 195, 130}}, &graphic);
  POLY_REGN& beside = text.add_text({{600, 100, 695, 130}});
  beside.enclosing_graphic = &graphic;
  // The text inside goes with the graphic, which leaves one text region and one child of the root.
  destroy_region(text.page, &graphic);
  EXPECT_TRUE(text.page.other_regions.empty());
  EXPECT_EQ(text.page.text_regions.size(), 1u);
  EXPECT_EQ(text.root.children.size(), 1u);
  EXPECT_EQ(beside.enclosing_graphic, nullptr);
}

}  // namespace
}  // namespace tevk
