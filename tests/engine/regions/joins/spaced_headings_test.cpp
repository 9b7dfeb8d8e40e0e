/*
 * Checks that single letters set far apart become one heading line, and that similar letters are
 * left alone. A join needs at least three letters of one height at even steps with no rule between
 * them.
 */
#include "engine/regions/joins/spaced_headings.h"

#include <gtest/gtest.h>

#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

constexpr int kStep = 120;  // from letter to letter: gaps of more than three heights
constexpr int kTop = 300;

I2BOX letter_at(int left) { return {left, kTop, left + kLetterWidth, kTop + kLetterHeight}; }

TEST(SpacedHeadingsTest, LettersOfASpacedHeadingBecomeOneLineEvenAcrossColumns) {
  TextPage text;
  for (int i = 0; i < 5; ++i) text.add_text({letter_at(500 + i * kStep)});
  // The letters run from 500 to 1000, over both columns and the gap from 740 to 780.
  text.add_paragraph({400, 400}, 340, 8);
  text.add_paragraph({780, 400}, 340, 8);
  // Five regions become one in four joins.
  EXPECT_EQ(join_spaced_headings(text.page), 4);
  EXPECT_EQ(text.line_counts(), (std::vector<int>{1, 8, 8}));
  EXPECT_EQ(TextPage::letter_count(*text.page.text_regions.front()), 5U);
}

TEST(SpacedHeadingsTest, OtherLettersStayApart) {
  const struct {
    const char* what;
    std::vector<I2BOX> regions;
  } cases[] = {
      {"two letters", {letter_at(500), letter_at(620)}},
      {"uneven steps", {letter_at(500), letter_at(560), letter_at(700)}},
      {"ends of words", {{380, kTop, 500, kTop + kLetterHeight}, letter_at(580), letter_at(700)}},
      {"another height", {letter_at(500), {620, kTop - 10, 640, kTop + kLetterHeight}, letter_at(740)}},
  };
  for (const auto& [what, regions] : cases) {
    TextPage text;
    for (const I2BOX& box : regions) text.add_text({box});
    EXPECT_EQ(join_spaced_headings(text.page), 0) << what;
  }

  TextPage table;
  for (int i = 0; i < 3; ++i) table.add_text({letter_at(500 + i * kStep)});
  // The rules cross the gaps from 520 to 620 and from 640 to 740, which makes the letters look
  // like table cells.
  for (int x : {570, 690}) TextPage::add_rule(table.root, ClumpKind::column, {x, 200, x + 2, 400});
  EXPECT_EQ(join_spaced_headings(table.page), 0);
}

}  // namespace
}  // namespace tevk
