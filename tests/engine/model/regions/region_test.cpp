/*
 * Checks what a region does with its content: merging with another, turning by quarter turns,
 * adding up area, and handing out its children in reading order. Regions form a tree with links
 * back to the parent, and text lines point to their region as well, so the tests look at those
 * links after a change. The order tests share a fixture that builds a page, sorts it into a text
 * list and a list of the rest, and compares the pointers.
 */
#include "engine/model/regions/region.h"

#include <gtest/gtest.h>

#include <vector>

#include "tests/engine/model/outlines/polygons.h"

namespace tevk {
namespace {

// Gives a region on the heap, to be handed to a parent or a child list.
POLY_REGN* make_region(const I2BOX& box, REGION_TYPE type = TEXT_REGN) {
  POLY_REGN* region = new POLY_REGN;
  region->set_box(box);
  region->region_type = type;
  return region;
}

// Takes the group from group_init and only sets its box; the caller puts it into a list.
CHAR_GROUP* make_group(const I2BOX& box) {
  CHAR_GROUP* group = group_init();
  group->box = box;
  return group;
}

TEST(RegionTest, MergingTakesContentAndTheLargerRegionsProperties) {
  POLY_REGN small;
  small.set_box({0, 0, 10, 10});
  small.region_type = TEXT_REGN;
  small.text_score = 1;
  small.x_height = 12;
  POLY_REGN large;
  large.set_box({0, 20, 30, 40});
  large.region_type = TEXT_REGN;
  large.text_score = 3;
  large.x_height = 20;
  // Set only on the larger region, 30 by 20 against 10 by 10, to show whose properties win.
  large.set_flags(RegionFlag::vertical_text, true);
  large.groups.append_at_end(make_group({1, 21, 2, 22}));
  large.noise_groups.append_at_end(make_group({3, 21, 4, 22}));
  large.white_gaps.append_at_end(new CLUMP);
  TEXT_LINE* line = new TEXT_LINE;
  // Set by hand, so that the test can see the merge point it to the new owner.
  line->region = &large;
  large.text_lines.append_at_end(line);
  POLY_REGN* child = make_region({2, 25, 4, 28});
  large.add_child(child);

  small.merge(large);
  // The scores are added, 1 + 3, while the x height and the flags are taken from the larger
  // region.
  EXPECT_EQ(small.text_score, 4);
  EXPECT_EQ(small.x_height, 20);
  EXPECT_TRUE(small.test_flags(RegionFlag::vertical_text));
  EXPECT_EQ(small.box, I2BOX(0, 0, 30, 40));
  EXPECT_EQ(small.groups.size(), 1u);
  // Lines and children that move must point to their new region, or they would still refer to the
  // one they left.
  EXPECT_EQ(line->region, &small);
  EXPECT_EQ(child->parent, &small);
  // Noise groups and white gaps don't move with the rest.
  EXPECT_EQ(large.noise_groups.size(), 1u);
  EXPECT_EQ(large.white_gaps.size(), 1u);

  // Has no box of its own. It keeps its x height of 7 instead of taking 20, and it loses the
  // vertical flag although both sides have it, so flags are not simply joined.
  POLY_REGN container;
  container.text_score = 5;
  container.x_height = 7;
  container.set_flags(RegionFlag::vertical_text, true);
  container.merge(small);
  EXPECT_EQ(container.x_height, 7);
  EXPECT_FALSE(container.test_flags(RegionFlag::vertical_text));
}

TEST(RegionTest, FourQuarterTurnsBringEverythingBack) {
  POLY_REGN page;
  page.set_box({0, 0, 300, 200});
  page.groups.append_at_end(make_group({10, 20, 15, 40}));
  page.text_lines.append_at_end(new TEXT_LINE);
  page.text_lines.front()->box = {10, 20, 90, 40};
  CLUMP* rule = new CLUMP;
  rule->end_a = {10, 50};
  rule->end_b = {90, 50};
  rule->kind = ClumpKind::row;
  page.rule_lines.append_at_end(rule);
  page.add_child(make_region({10, 20, 90, 60}));
  // A grandchild, so that the turn has to go down more than one level.
  page.children.front()->children.append_at_end(make_region({20, 30, 40, 50}));

  // On a page 200 high, a point (x, y) goes to (200 - y, x). The group with y from 20 to 40 thus
  // gets x from 160 to 180, and its x from 10 to 15 becomes its y.
  page.rotate_right({300, 200}, true);
  EXPECT_EQ(page.groups.front()->box, I2BOX(160, 10, 180, 15));
  EXPECT_EQ(page.text_lines.front()->box, I2BOX(160, 10, 180, 90));
  EXPECT_EQ(page.children.front()->children.front()->box, I2BOX(150, 20, 170, 40));
  // A level rule stands upright after a quarter turn, so its kind has to change with its ends.
  EXPECT_EQ(rule->kind, ClumpKind::column);
  EXPECT_EQ(rule->end_a, F4COORD(150, 10));

  // The page is now 200 wide and 300 high, so the size is given the other way round; with it the
  // left turn undoes the right one.
  page.rotate_left({200, 300}, true);
  EXPECT_EQ(page.groups.front()->box, I2BOX(10, 20, 15, 40));
  EXPECT_EQ(page.text_lines.front()->box, I2BOX(10, 20, 90, 40));
  EXPECT_EQ(page.children.front()->children.front()->box, I2BOX(20, 30, 40, 50));
  EXPECT_EQ(rule->end_a, F4COORD(10, 50));
  EXPECT_EQ(rule->end_b, F4COORD(90, 50));
}

TEST(RegionTest, RegionsCountTheirAreaByType) {
  POLY_REGN page;
  page.set_box({0, 0, 100, 100});
  POLY_REGN* table = make_region({0, 0, 10, 10}, TABLE_REGN);
  table->set_flag(NodeFlag::hole, true);
  page.add_child(table);
  page.add_child(make_region({20, 0, 30, 10}, TEXT_REGN));
  // Only the child marked as a hole is taken off, 10 * 10; the text region of the same size
  // changes nothing.
  EXPECT_EQ(page.area_sum(), 10000 - 100);
}

// Holds a page and the two lists that a sort fills. Tests add regions, call sort, and read the
// lists through items; they may change a region and sort again, because sort empties the lists
// first.
class RegionOrderTest : public testing::Test {
 protected:
  // An order index of -1 means that the region has no number yet.
  POLY_REGN* add(POLY_REGN& parent, const I2BOX& box, REGION_TYPE type, int order_index = -1) {
    POLY_REGN* region = make_region(box, type);
    region->order_index = order_index;
    parent.add_child(region);
    return region;
  }
  void sort(bool table_aware) {
    // Only the lists are emptied; the regions still belong to the page and are sorted again.
    text_.shallow_clear();
    other_.shallow_clear();
    POLY_REGN::sort_children_into(page_.children, text_, other_, table_aware);
  }
  static std::vector<const POLY_REGN*> items(const ISLIST<POLY_REGN>& list) {
    std::vector<const POLY_REGN*> all;
    for (const POLY_REGN* region : list) all.push_back(region);
    return all;
  }
  using Regions = std::vector<const POLY_REGN*>;

  POLY_REGN page_;
  ISLIST<POLY_REGN> text_;
  ISLIST<POLY_REGN> other_;
};

TEST_F(RegionOrderTest, ColumnsGoFromLeftToRightAndStacksDownwards) {
  POLY_REGN* right = add(page_, {110, 0, 200, 90}, TEXT_REGN, 1);
  POLY_REGN* lower = add(page_, {0, 50, 100, 90}, TEXT_REGN, 2);
  // A child that is no region: it appears in neither list and goes behind the regions.
  page_.add_child(new TestPolygon{{0, 0}, {0, 9}, {9, 9}});
  POLY_REGN* upper = add(page_, {5, 0, 90, 40}, TEXT_REGN, 3);
  POLY_REGN* inner = add(*upper, {10, 10, 20, 20}, TEXT_REGN, 4);
  sort(false);
  EXPECT_EQ(items(text_), (Regions{right, lower, upper, inner})) << "numbered regions stay where they are";
  EXPECT_EQ(page_.children.back()->kind, POLYT_VECT);

  // A single region without a number is enough to have them all sorted by place. The two on the
  // left overlap sideways and form a stack, and the inner region comes right after the one that
  // holds it.
  lower->order_index = -1;
  sort(false);
  EXPECT_EQ(items(text_), (Regions{upper, inner, lower, right}));
  EXPECT_EQ(page_.children.front(), upper);
}

TEST_F(RegionOrderTest, HeadlinesComeBeforeTheirColumnsAndFootersAfterThem) {
  POLY_REGN* right = add(page_, {1170, 855, 2182, 3142}, TEXT_REGN);
  POLY_REGN* footer = add(page_, {83, 3175, 845, 3227}, TEXT_REGN);
  POLY_REGN* left = add(page_, {90, 829, 1112, 3110}, TEXT_REGN);
  POLY_REGN* headline = add(page_, {502, 459, 1807, 742}, TEXT_REGN);
  sort(false);
  // The footer lies under the left column only, but it starts at 3175, below the end of the right
  // column at 3142, so it follows both.
  EXPECT_EQ(items(text_), (Regions{headline, left, right, footer}));

  headline->set_box({1050, 459, 1230, 742});  // hardly wider than the gutter
  sort(false);
  EXPECT_EQ(items(text_), (Regions{headline, left, right, footer}));

  POLY_REGN* page_number = add(page_, {1125, 3300, 1160, 3340}, TEXT_REGN);
  // From 1120 to 1160 it lies wholly in the gutter, which runs from 1112 to 1170, and touches
  // neither column. The page number does the same at the foot, and only their heights tell which
  // goes first.
  headline->set_box({1120, 459, 1160, 742});
  sort(false);
  EXPECT_EQ(items(text_), (Regions{headline, left, right, footer, page_number}));
}

TEST_F(RegionOrderTest, HintsAndTablesDecideWhatIsHandedOut) {
  POLY_REGN* table = add(page_, {0, 0, 50, 50}, TABLE_REGN);
  POLY_REGN* cell_text = add(*table, {1, 1, 9, 9}, TEXT_REGN);
  POLY_REGN* inverse_text = add(*table, {11, 1, 19, 9}, TEXT_REGN);
  inverse_text->set_flags(RegionFlag::inverse, true);
  add(*table, {21, 1, 29, 9}, PICTURE_REGN);
  add(*table, {31, 1, 39, 9}, BOX_REGN);
  POLY_REGN* no_text = add(page_, {60, 0, 90, 50}, TEXT_REGN);
  no_text->set_text_hint(Hint::no);
  POLY_REGN* picture = add(page_, {100, 0, 150, 50}, PICTURE_REGN);
  add(page_, {160, 0, 190, 50}, PICTURE_REGN)->set_graphic_hint(Hint::no);
  POLY_REGN* box = add(page_, {200, 0, 250, 50}, BOX_REGN);

  sort(false);
  // Text in a table is handed out, but the picture and the box in it are in neither list.
  EXPECT_EQ(items(text_), (Regions{cell_text, inverse_text}));
  EXPECT_EQ(items(other_), (Regions{table, picture, box}));
  // A hint against text changes the type of the region itself, so it stays changed for later
  // sorts.
  EXPECT_EQ(no_text->region_type, CONT_GR_REGN);

  sort(true);
  // When tables are heeded, plain text in a table is no longer handed out and changes its type
  // too; inverse text is still given.
  EXPECT_EQ(items(text_), (Regions{inverse_text}));
  EXPECT_EQ(cell_text->region_type, CONT_GR_REGN);
}

}  // namespace
}  // namespace tevk
