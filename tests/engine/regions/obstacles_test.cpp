#include "engine/regions/obstacles.h"

#include <gtest/gtest.h>

#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

TEST(ObstaclesTest, RulesCountInTheGapOverTheCommonWidth) {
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

}  // namespace
}  // namespace tevk
