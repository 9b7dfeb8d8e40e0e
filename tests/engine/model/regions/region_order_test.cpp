#include "engine/model/regions/region_order.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// Three columns above a rule and three below it, on a page whose lines fall by `slope`.
std::vector<int> order_of_columns(double slope, bool with_rule) {
  POLY_REGN root;
  root.set_box({0, 0, 2000, 2000});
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
  std::vector<const POLY_REGN*> columns;
  for (int i = 0; i < 6; ++i) {
    auto* column = new POLY_REGN;
    column->region_type = TEXT_REGN;
    const int left = 200 + 600 * (i % 3), top = i < 3 ? 200 : 520;
    column->set_box(lean(left, top, left + 300, top + 290));
    root.add_child(column);
    columns.push_back(column);
  }
  if (with_rule) {
    auto* rule = new CLUMP;
    rule->kind = ClumpKind::row;
    rule->box = lean(150, 503, 1750, 506);
    root.rule_lines.append_at_end(rule);
  }
  DLIST<POLY_BASE> tree;
  tree.append_at_end(&root);
  ISLIST<POLY_REGN> text, others;
  collect_in_reading_order(tree, text, others, false, slope);
  tree.remove(&root);
  std::vector<int> order;
  for (const POLY_REGN* region : text) {
    const auto at = std::ranges::find(columns, region);
    if (at != columns.end()) order.push_back(static_cast<int>(at - columns.begin()));
  }
  return order;
}

TEST(ReadingOrderAtRulesTest, WhatStandsAboveARuleComesFirst) {
  for (const double slope : {0.0, 0.08, -0.08}) {
    EXPECT_EQ(order_of_columns(slope, true), (std::vector{0, 1, 2, 3, 4, 5})) << slope;
    EXPECT_EQ(order_of_columns(slope, false), (std::vector{0, 3, 1, 4, 2, 5})) << slope;
  }
}

}  // namespace
}  // namespace tevk
