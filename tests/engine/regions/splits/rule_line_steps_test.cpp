/*
 * Tests three steps that look at what stands around a region: joining graphics that a rule
 * connects, marking the captions under a picture, and setting vertical strips of letters aside. In
 * the last two, the same kind of text gets a different answer from its position or its neighbours.
 */
#include "engine/regions/splits/rule_line_steps.h"

#include <gtest/gtest.h>

#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

TEST(RuleLineStepsTest, ARuleJoinsTheGraphicsAtItsEnds) {
  const struct {
    const char* what;
    I2BOX rule;
    I2BOX text;
    std::size_t graphics;
  } cases[] = {
      {"side by side", {490, 300, 710, 303}, {0, 1000, 95, 1030}, 2},
      {"with text between", {490, 300, 710, 303}, {550, 310, 645, 340}, 3},
      {"too short", {490, 300, 690, 303}, {0, 1000, 95, 1030}, 3},
      {"one above the other", {300, 490, 303, 710}, {0, 1000, 95, 1030}, 2},
  };
  for (const auto& [what, rule, line, graphics] : cases) {
    TextPage text;
    // The three graphics form an L with gaps of 200 pixels. A rule from 490 to 710 reaches 10
    // pixels into the graphics on both sides, while one that ends at 690 misses the second
    // graphic, which starts at 700.
    POLY_REGN& first = text.add_other(GRAPHIC_REGN, {100, 100, 500, 500});
    text.add_other(PICTURE_REGN, {700, 100, 1100, 500});
    text.add_other(PICTURE_REGN, {100, 700, 500, 1100});
    text.add_text({line});
    TextPage::add_rule(text.root, rule.width() > rule.height() ? ClumpKind::row : ClumpKind::column, rule);
    join_graphics_across_rules(text.page);
    EXPECT_EQ(text.page.other_regions.size(), graphics) << what;
    // The first graphic survives the join and takes in the other's outline: with 2 graphics left
    // it has 2 children, with 3 left just its own.
    EXPECT_EQ(first.children.size(), 4 - graphics) << what;
  }
}

TEST(RuleLineStepsTest, ShortTextBelowAPictureIsItsCaption) {
  TextPage text;
  // The caption begins 10 pixels under the picture and stays within its sides. The wide line
  // sticks out on both sides, 700..1700 against 800..1650, and the low one begins 150 pixels down.
  text.add_other(PICTURE_REGN, {800, 1000, 1650, 1800});
  const POLY_REGN& caption = text.add_paragraph({900, 1810}, 600, 3);
  const POLY_REGN& wide = text.add_paragraph({700, 1850}, 1000, 1);
  const POLY_REGN& low = text.add_paragraph({900, 1950}, 600, 1);
  mark_captions_below_graphics(text.page);
  EXPECT_TRUE(caption.test_flags(RegionFlag::caption));
  EXPECT_FALSE(wide.test_flags(RegionFlag::caption));
  EXPECT_FALSE(low.test_flags(RegionFlag::caption));
}

TEST(RuleLineStepsTest, AStripOfStackedLettersWaitsForTheTurnedPass) {
  std::vector<I2BOX> letters;
  // At 20 pixels wide, each box becomes a line of one letter, so the strip is a text region of
  // twelve lines.
  for (int i = 0; i < 12; ++i) letters.push_back({100, 100 + 18 * i, 120, 115 + 18 * i});
  for (bool has_neighbour : {false, true}) {
    TextPage text;
    POLY_REGN& strip = text.add_text(letters);
    // Starts 5 pixels to the right of the strip and level with its middle, which is enough to keep
    // the strip as text.
    if (has_neighbour) text.add_text({{125, 200, 520, 230}});
    demote_vertical_strips(text.page);
    EXPECT_EQ(text.page.other_regions.contains(&strip), !has_neighbour);
    EXPECT_EQ(strip.test_flags(RegionFlag::vertical_text), !has_neighbour);
    EXPECT_EQ(strip.region_type, has_neighbour ? TEXT_REGN : GRAPHIC_REGN);
  }
}

}  // namespace
}  // namespace tevk
