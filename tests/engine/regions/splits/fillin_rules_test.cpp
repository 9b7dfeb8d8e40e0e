/*
 * Tests how a label takes over the rule drawn behind it, and how a small ring joins the number
 * before it. The fixture's label and rule fit each other, so a test changes one thing and reads
 * the outcome from the rule's kind.
 */
#include "engine/regions/splits/fillin_rules.h"

#include <gtest/gtest.h>

#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

/// A label with a rule to write on.
class FillinRuleTest : public testing::Test {
 protected:
  ClumpKind kind_after() {
    attach_fillin_rules(text_.page);
    return rule_.kind;
  }
  // Must come before the label and the rule, whose initialisers already use the page.
  TextPage text_;
  POLY_REGN& label_ = text_.add_text({{100, 100, 295, 130}});
  CLUMP& rule_ = TextPage::add_rule(text_.root, ClumpKind::row, {310, 130, 900, 132});
};

TEST_F(FillinRuleTest, TheLabelGrowsOverItsRule) {
  EXPECT_EQ(kind_after(), ClumpKind::leader);
  EXPECT_EQ(label_.rule_lines.front(), &rule_);
  EXPECT_EQ(label_.as_rectangle(), I2BOX(100, 100, 900, 132));
  EXPECT_EQ(label_.text_lines.front()->box.right, 900);
}

TEST_F(FillinRuleTest, RulesOfOtherThingsAreLeft) {
  text_.add_text({{310, 140, 900, 170}});  // a heading's frame: it ends where the text below does
  EXPECT_EQ(kind_after(), ClumpKind::row);
  // Touches the rule's right end at 900. The second call can still judge the rule because the
  // first one left it a plain row.
  text_.add_other(PICTURE_REGN, {900, 100, 1300, 400});
  EXPECT_EQ(kind_after(), ClumpKind::cell_row) << "set aside";
  EXPECT_TRUE(label_.rule_lines.empty());
}

TEST_F(FillinRuleTest, ARuleOffTheBaselineIsNone) {
  // The rule's box stays at 130, so it is the ends that are measured against the baseline.
  rule_.end_a.y = rule_.end_b.y = 135;  // 0.16 line heights are 4.8 pixels
  EXPECT_EQ(kind_after(), ClumpKind::row);
}

TEST(RingMarkTest, ADegreeSignJoinsItsNumber) {
  TextPage text;
  text.add_text({{100, 100, 295, 130}});
  POLY_REGN& ring = text.add_text({{300, 100, 312, 112}});
  EXPECT_EQ(join_ring_marks(text.page), 0) << "a dot";
  // The hole is nested in the letter's own outline; without it the mark counts as a dot and stays
  // a region of its own.
  add_outline(*ring.children.front(), {303, 103, 309, 109});
  EXPECT_EQ(join_ring_marks(text.page), 1);
  EXPECT_EQ(text.page.text_regions.size(), 1u);
}

}  // namespace
}  // namespace tevk
