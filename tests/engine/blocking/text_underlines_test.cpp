/*
 * Checks that remove_underlines takes an underline out of a text line, whole or cut from a letter
 * that touches it. Each case lets BlockPage make a line of ten letters, adds one drawn shape to
 * it, and then counts the members, the strokes held out and the rule lines.
 */
#include "engine/blocking/text_underlines.h"

#include <gtest/gtest.h>

#include "tests/engine/blocking/drawn_region.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

const BlockRow kRow{.bottom = 100, .count = 10};

/// Moves a drawing's only shape into a text line.
void add_shape(POLY_REGN& region, BK_LINE& line, const std::vector<I2BOX>& ink) {
  DrawnRegion drawing(ink);
  CHAR_GROUP* shape = drawing.groups.pop_front();
  POLY_STEP* outline = shape->outlines.front();
  // The outline must leave the children of the drawing before the other region takes it, since the
  // drawing goes away at the end of this function.
  drawing.children.remove(outline);
  region.add_child(outline);
  line_add_component(line, shape);
}

TEST(TextUnderlinesTest, UnderlinesLeaveTheLine) {
  const I2BOX letter(410, 70, 430, 100);
  const I2BOX underline(300, 108, 560, 111);
  // A plain letter is the eleventh member, and an underline alone is held out, which leaves ten.
  // In the last case a strip over rows 100 to 108 joins both into one shape, so a cut is needed:
  // the letter stays and the stroke is held out.
  const struct {
    const char* what;
    std::vector<I2BOX> shape;
    std::size_t members;
    std::size_t held_out;
    std::size_t cut;
  } cases[] = {
      {"letter", {letter}, 11, 0, 0},
      {"underline on its own", {underline}, 10, 1, 0},
      {"letter that reaches its underline", {letter, underline, {410, 100, 416, 108}}, 11, 1, 1},
  };
  for (const auto& [what, shape, members, held_out, cut] : cases) {
    DrawnRegion region(std::vector<I2BOX>() + kRow);
    BlockPage(region).make_lines();
    BK_LINE& line = region.bk_line(0);
    add_shape(region, line, shape);

    TextPage text;
    text.page.text_regions.append_at_end(&region);
    remove_underlines(text.page);
    EXPECT_EQ(line.members.size(), members) << what;
    EXPECT_EQ(line.held_out.size(), held_out) << what;
    ASSERT_EQ(region.rule_lines.size(), cut) << what;
    for (const CLUMP* rule : region.rule_lines) {
      EXPECT_EQ(rule->kind, ClumpKind::underline);
      EXPECT_TRUE(rule->members.empty()) << "strokes may go before it";
    }
  }
}

}  // namespace
}  // namespace tevk
