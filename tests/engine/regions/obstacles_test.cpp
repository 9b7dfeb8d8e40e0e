/*
 * Checks that a rule parts two texts when it lies in the gap between them and crosses the width
 * they share, whichever text is named first.
 */
#include "engine/regions/obstacles.h"

#include <gtest/gtest.h>

#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

TEST(ObstaclesTest, RulesCountInTheGapOverTheCommonWidth) {
  // The texts share x 200 to 500 and leave a gap of y 130 to 200. The second rule ends at x 200,
  // just where the shared width begins, so it doesn't count.
  const struct {
    const char* what;
    I2BOX rule;
    bool parts;
  } cases[] = {
      {"across the gap", {50, 150, 900, 153}, true},
      {"beside the common width", {50, 150, 200, 153}, false},
      {"over the upper text", {50, 110, 900, 113}, false},
      {"upright", {400, 135, 403, 195}, false},
  };
  for (const auto& [what, rule, parts] : cases) {
    TextPage text;
    const POLY_REGN& upper = text.add_text({{100, 100, 500, 130}});
    const POLY_REGN& lower = text.add_text({{200, 200, 600, 230}});
    TextPage::add_rule(text.root, rule.height() > rule.width() ? ClumpKind::column : ClumpKind::row, rule);
    EXPECT_EQ(rule_between_regions(upper, lower, Axis::vertical), parts) << what;
    EXPECT_EQ(rule_between_regions(lower, upper, Axis::vertical), parts) << what;
  }
}

TEST(ObstaclesTest, ASlantedRuleMayEnterTheGapAtEitherEnd) {
  for (const auto& [left_y, right_y] : {std::pair(150, 110), std::pair(110, 150)}) {
    TextPage text;
    const POLY_REGN& upper = text.add_text({{100, 100, 900, 130}});
    const POLY_REGN& lower = text.add_text({{100, 200, 900, 230}});
    // The box doesn't say which way the rule slants, so its ends are set below: one at y 110,
    // level with the upper text, the other at 150, in the gap.
    CLUMP& rule = TextPage::add_rule(text.root, ClumpKind::row, {50, 110, 950, 150});
    rule.end_a.y = static_cast<float>(left_y);
    rule.end_b.y = static_cast<float>(right_y);
    EXPECT_TRUE(rule_between_regions(upper, lower, Axis::vertical)) << left_y;
  }
}

}  // namespace
}  // namespace tevk
