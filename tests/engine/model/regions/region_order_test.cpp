/*
 * Checks the order in which the regions of a page are read. A test lists its regions in some
 * shuffled order, reading_order builds a page of them and sorts it, and the result gives their
 * places in that list, so {2, 0, 1} means that the third one is read first. Rules, slanted pages,
 * stray lines, pictures, table cells and rows of labels each have their own test. The last test
 * only asks that no region gets lost or doubled.
 */
#include "engine/model/regions/region_order.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/model/regions/region.h"

namespace tevk {
namespace {

// Describes one region of a test page; its place in the page's list is the number by which results
// name it.
struct Region {
  Region(int left, int top, int right, int bottom, REGION_TYPE region_type = TEXT_REGN)
      : box(left, top, right, bottom), type(region_type) {}
  // Left implicit so that plain boxes can stand in a list of regions; they count as text.
  Region(const I2BOX& text) : box(text) {}

  I2BOX box;
  REGION_TYPE type = TEXT_REGN;
};

/// The order of regions on a page that has a level rule or none.
std::vector<int> reading_order(const std::vector<Region>& page, const std::optional<I2BOX>& rule = {},
                               double slope = 0) {
  POLY_REGN root;
  root.set_box({0, 0, 2000, 2000});
  // Keeps the order of the input, since the sort rearranges the children of the root.
  std::vector<const POLY_REGN*> regions;
  for (const Region& region : page) {
    auto* node = new POLY_REGN;
    node->region_type = region.type;
    // An empty box is not set at all, so the region keeps the outline it was made with.
    if (!region.box.is_empty()) node->set_box(region.box);
    root.add_child(node);
    regions.push_back(node);
  }
  if (rule) {
    auto* line = new CLUMP;
    line->kind = ClumpKind::row;
    line->box = *rule;
    root.rule_lines.append_at_end(line);
  }
  DLIST<POLY_BASE> tree;
  tree.append_at_end(&root);
  ISLIST<POLY_REGN> text, others;
  // The two lists are not looked at here: the call also sorts the children of the root, and the
  // order is read from there.
  collect_in_reading_order(tree, text, others, false, slope);
  // The root lives on the stack, so it has to leave the list before both are destroyed.
  tree.remove(&root);
  std::vector<int> order;
  for (const POLY_BASE* node : root.children) {
    // The distance from the start of the list is the region's number on the page.
    order.push_back(static_cast<int>(std::ranges::find(regions, node) - regions.begin()));
  }
  return order;
}

/// Three columns above a rule and three below it, on a page whose lines fall by `slope`.
std::vector<int> order_of_columns(double slope, bool with_rule) {
  // Turns a level box as the slope asks and takes the upright box round its four corners. With a
  // slope of 0.08, the corner (200, 200) goes to (184, 216).
  const auto lean = [slope](int left, int top, int right, int bottom) {
    const auto place = [slope](double x, double y) {
      return I2COORD(static_cast<int>(x - slope * y), static_cast<int>(y + slope * x));
    };
    I2BOX box;
    for (const int x : {left, right}) {
      for (const int y : {top, bottom}) box |= place(x, y);
    }
    return box;
  };
  std::vector<Region> columns;
  for (int i = 0; i < 6; ++i) {
    // The upper row ends at 490 and the lower one starts at 520, which leaves room for the rule at
    // 503 to 506.
    const int left = 200 + 600 * (i % 3), top = i < 3 ? 200 : 520;
    columns.emplace_back(lean(left, top, left + 300, top + 290));
  }
  return reading_order(columns, with_rule ? std::optional(lean(150, 503, 1750, 506)) : std::nullopt, slope);
}

TEST(ReadingOrderAtRulesTest, WhatStandsAboveARuleComesFirst) {
  for (const double slope : {0.0, 0.08, -0.08}) {
    EXPECT_EQ(order_of_columns(slope, true), (std::vector{0, 1, 2, 3, 4, 5})) << slope;
    // Without the rule, the two regions at the same left edge form one column, which is read down
    // before the next: 0 and 3, then 1 and 4.
    EXPECT_EQ(order_of_columns(slope, false), (std::vector{0, 3, 1, 4, 2, 5})) << slope;
  }
}

TEST(ReadingOrderAtRulesTest, TextGoesOnBesideAnAdvertisementBelowARule) {
  const I2BOX first(100, 100, 500, 900), advertisement(100, 1000, 1000, 1800), last(1100, 100, 1500, 1800);
  const I2BOX rule(90, 930, 1050, 934);
  // The last column starts at 1100, right of the rule's end at 1050, so it isn't cut by the rule
  // and is read before the advertisement.
  EXPECT_EQ(reading_order({first, {600, 100, 1000, 900}, advertisement, last}, rule, 0), (std::vector{0, 1, 3, 2}));
  // Under a table in a column, that column goes on.
  const I2BOX names(100, 100, 300, 900), numbers(700, 100, 1000, 900);
  EXPECT_EQ(reading_order({names, numbers, advertisement, last}, rule, 0), (std::vector{0, 1, 2, 3}));
}

TEST(ReadingOrderTest, AQuotationComesBeforeTheColumnsThatRunRoundIt) {
  // The quotation overlaps both columns and starts at their top, 500.
  const Region left(100, 500, 1000, 1800), right(1050, 500, 1950, 1800), quotation(600, 500, 1450, 800);
  EXPECT_EQ(reading_order({left, right, quotation}), (std::vector{2, 0, 1}));
  const Region above(100, 100, 1000, 480);
  // With a region above it, the left column starts at 100, so the quotation no longer stands at
  // the top and comes last.
  EXPECT_EQ(reading_order({left, right, quotation, above}), (std::vector{3, 0, 1, 2})) << "it stands further down";
}

TEST(ReadingOrderTest, RunningHeadsAndPageNumbersBelongToNoColumn) {
  const Region left(100, 300, 900, 1700), right(1000, 300, 1800, 1700);
  const Region title(100, 100, 500, 140), number(1700, 100, 1800, 140), foot(100, 1750, 400, 1790);
  // The title and the number share a line at the top and are read from left to right, ahead of
  // both columns; the foot comes after both.
  EXPECT_EQ(reading_order({right, foot, number, left, title}), (std::vector{4, 2, 3, 0, 1}));
}

TEST(ReadingOrderTest, AStrayLineMakesNoColumnWider) {
  POLY_REGN page;
  const auto add_text = [&page](const I2BOX& box, int stray_left) {
    auto* text = new POLY_REGN;
    text->region_type = TEXT_REGN;
    for (int top = box.top; top < box.bottom; top += 50) {
      auto* line = new TEXT_LINE;
      // Only the line at 400 can stick out. In the right region it starts at 800 instead of 1000,
      // which pulls the whole box over the lower left region, whose right edge is 950. The order
      // must then come from the lines rather than from the box.
      line->box = I2BOX(top == 400 ? stray_left : box.left, top, box.right, top + 40);
      text->box |= line->box;
      text->text_lines.append_at_end(line);
    }
    page.add_child(text);
    return text;
  };
  const POLY_REGN* right = add_text({1000, 300, 1900, 1400}, 800);
  const POLY_REGN* lower = add_text({100, 700, 950, 1400}, 100);
  const POLY_REGN* upper = add_text({100, 300, 600, 700}, 100);
  ISLIST<POLY_REGN> text, others;
  collect_in_reading_order(page.children, text, others, false, 0);
  std::vector<const POLY_REGN*> order;
  for (const POLY_REGN* region : text) order.push_back(region);
  // Were the right region taken by its box alone, it would overlap the lower one sideways and
  // could pass for part of its column.
  EXPECT_EQ(order, (std::vector{upper, lower, right}));
}

TEST(ReadingOrderTest, TextOnAPictureIsReadWithIt) {
  const Region left(100, 100, 900, 900), below(100, 1000, 900, 1700);
  const Region picture(1000, 1000, 1800, 1700, PICTURE_REGN), column(1000, 100, 1800, 900);
  const Region sign(1200, 1100, 1400, 1150), place(1500, 1300, 1700, 1350);
  // The picture ends the right column, and the two texts on it follow it from top to bottom, the
  // sign at 1100 before the place at 1300.
  EXPECT_EQ(reading_order({place, sign, picture, left, column, below}), (std::vector{3, 5, 4, 2, 1, 0}));
}

TEST(ReadingOrderTest, CellsAreReadRowByRow) {
  std::vector<Region> cells;
  for (const int top : {100, 200, 300}) {
    // The right cell of a row is put in first, so cells 0 and 1 have to change places.
    for (const int left : {700, 400}) cells.emplace_back(left, top, left + 300, top + 100, CELL_REGN);
  }
  cells.emplace_back(100, 100, 400, 300, CELL_REGN);  // spans two rows
  // The tall cell starts in the first row and is read with it, before cell 1.
  EXPECT_EQ(reading_order(cells), (std::vector{6, 1, 0, 3, 2, 5, 4}));
}

TEST(ReadingOrderTest, LabelsAreReadRowByRow) {
  std::vector<Region> labels;
  for (const int left : {1300, 700, 100}) {
    // Labels are 30 high with gaps of 170 below them, unlike the tall blocks above, which are read
    // column by column even though both form a grid.
    for (const int top : {100, 300, 500}) labels.emplace_back(left, top, left + 200, top + 30);
  }
  EXPECT_EQ(reading_order(labels), (std::vector{6, 3, 0, 7, 4, 1, 8, 5, 2}));
}

TEST(ReadingOrderTest, SpecksAndEmptyRegionsAreKept) {
  // One region without a box and one whose box is a single point.
  std::vector<Region> specks{{I2BOX()}, {300, 300, 300, 300}};
  for (int i = 0; i < 900; ++i) {
    // Each hundredth region is 900 wide but has no height, as 100 is a multiple of 5; the others
    // are at most 6 wide and 4 high.
    const int left = 37 * i % 1900, top = 101 * i % 1900, size = i % 100 == 0 ? 900 : i % 7;
    specks.emplace_back(left, top, left + size, top + i % 5, i % 3 == 0 ? GRAPHIC_REGN : TEXT_REGN);
  }
  std::vector<int> order = reading_order(specks);
  // The order itself is left open. Once sorted, the right count and no equal neighbours show that
  // no region appears twice.
  std::ranges::sort(order);
  ASSERT_EQ(order.size(), specks.size());
  EXPECT_TRUE(std::ranges::adjacent_find(order) == order.end());
}

}  // namespace
}  // namespace tevk
