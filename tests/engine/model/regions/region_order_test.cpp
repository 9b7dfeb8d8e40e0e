#include "engine/model/regions/region_order.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// The order of text columns on a page that has a level rule or none.
std::vector<int> reading_order(const std::vector<I2BOX>& boxes, const std::optional<I2BOX>& rule, double slope) {
  POLY_REGN root;
  root.set_box({0, 0, 2000, 2000});
  std::vector<const POLY_REGN*> columns;
  for (const I2BOX& box : boxes) {
    auto* column = new POLY_REGN;
    column->region_type = TEXT_REGN;
    column->set_box(box);
    root.add_child(column);
    columns.push_back(column);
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
  collect_in_reading_order(tree, text, others, false, slope);
  tree.remove(&root);
  std::vector<int> order;
  for (const POLY_REGN* region : text) {
    const auto at = std::ranges::find(columns, region);
    if (at != columns.end()) order.push_back(static_cast<int>(at - columns.begin()));
  }
  return order;
}

/// Three columns above a rule and three below it, on a page whose lines fall by `slope`.
std::vector<int> order_of_columns(double slope, bool with_rule) {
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
  std::vector<I2BOX> columns;
  for (int i = 0; i < 6; ++i) {
    const int left = 200 + 600 * (i % 3), top = i < 3 ? 200 : 520;
    columns.push_back(lean(left, top, left + 300, top + 290));
  }
  return reading_order(columns, with_rule ? std::optional(lean(150, 503, 1750, 506)) : std::nullopt, slope);
}

TEST(ReadingOrderAtRulesTest, WhatStandsAboveARuleComesFirst) {
  for (const double slope : {0.0, 0.08, -0.08}) {
    EXPECT_EQ(order_of_columns(slope, true), (std::vector{0, 1, 2, 3, 4, 5})) << slope;
    EXPECT_EQ(order_of_columns(slope, false), (std::vector{0, 3, 1, 4, 2, 5})) << slope;
  }
}

TEST(ReadingOrderAtRulesTest, TextGoesOnBesideAnAdvertisementBelowARule) {
  const I2BOX first(100, 100, 500, 900), advertisement(100, 1000, 1000, 1800), last(1100, 100, 1500, 1800);
  const I2BOX rule(90, 930, 1050, 934);
  EXPECT_EQ(reading_order({first, {600, 100, 1000, 900}, advertisement, last}, rule, 0), (std::vector{0, 1, 3, 2}));
  // Under a table in a column, that column goes on.
  const I2BOX names(100, 100, 300, 900), numbers(700, 100, 1000, 900);
  EXPECT_EQ(reading_order({names, numbers, advertisement, last}, rule, 0), (std::vector{0, 1, 2, 3}));
}

}  // namespace
}  // namespace tevk
