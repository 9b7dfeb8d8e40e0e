/*
 * Places two boxes diagonally with a break between them and measures the gap under different pairs
 * of fonts. The fonts are looked up in a shared table, which is filled here and cleared at the
 * end.
 */
#include "engine/chop/word_gap.h"

#include <gtest/gtest.h>

#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

TEST(WordGap, IsMeasuredAlongTheSlantOfItalicWords) {
  POLY_REGN region;
  auto add = [&region](const I2BOX& box) -> CHAR_RESULT& {
    POLY_STEP* outline = make_rectangle(box).release();
    region.add_child(outline);
    CHAR_GROUP* group = group_init_from_outline(outline);
    region.groups.append_at_end(group);
    return *group_add_result(group, nullptr);
  };
  const CHAR_RESULT& raised = add({0, 0, 10, 10});
  region.groups.append_at_end(group_make_from_code(*raised.first_group, nullptr, BreakKind::real));
  const CHAR_RESULT& lowered = add({20, 20, 30, 30});

  DLIST<FONT_RECORD> fonts;
  for (int italic_vote : {1, 0}) {
    auto* font = new FONT_RECORD;
    font->italic_balance = italic_vote;
    font->slant = {.mean = 1, .count = 5};
    fonts.append_at_end(font);
  }
  fonttab_build(page_fonts(), fonts, {});
  // Fonts are numbered from 1 in the order of the list, where the one with the italic vote comes
  // first; 0 below names no font.
  constexpr int kItalic = 1, kUpright = 2;
  auto gap = [&](int left_font, int right_font) {
    return word_gap({raised, left_font}, {lowered, right_font}, region.groups);
  };
  // Adding column and row, the first box ends at 20 and the second starts at 40; 20 over the
  // square root of 2 is 14.1.
  EXPECT_EQ(gap(kItalic, kItalic), 14);  // 20 columns and as many rows less a box
  // One font that is upright or unknown is enough for the plain distance in columns, 20 - 10.
  EXPECT_EQ(gap(kItalic, kUpright), 10);
  EXPECT_EQ(gap(0, kItalic), 10);
  fonttab_clear(page_fonts());
}

}  // namespace
}  // namespace tevk
