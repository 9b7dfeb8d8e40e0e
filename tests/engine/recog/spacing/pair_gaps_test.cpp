/*
 * Checks two sums against a small model written into the shared recognition context: the room left
 * over between two letters, and the width expected of a character in a font. Each test fills the
 * tables it needs and empties them again, so that the next one finds no leftovers.
 */
#include "engine/recog/spacing/pair_gaps.h"

#include <gtest/gtest.h>

#include <utility>

#include "engine/model/fonts/font_record.h"
#include "engine/recog/recog_context.h"

namespace tevk {
namespace {

TEST(PairGaps, AreMeasuredAtTheSizeOfTheLetters) {
  COMBINATION_MODEL& model = recog_context().model;
  model.class_tables[kPairTable] = {{.entries = {}, .on_left = {.mean = 2}, .on_right = {.mean = 1}}};
  const CHOICE letter = choice_init_single(CHOICE_SOURCE::CSEL, 0, u'T');
  const auto excess = [&letter](const PairGap& gap) { return pair_gap_score_letters(letter, letter, gap); };
  // The means of both sides are taken off the gap: 10 - 2 - 1 = 7. An x-height of 42 doubles them,
  // 10 - 6 = 4, and a side that has its place already takes nothing off, which leaves 9 or 8.
  EXPECT_FLOAT_EQ(excess({.gap = 10}), 7);
  EXPECT_FLOAT_EQ(excess({.gap = 10, .x_height = 42}), 4);
  EXPECT_FLOAT_EQ(excess({.gap = 10, .left_has_place = true}), 9);
  EXPECT_FLOAT_EQ(excess({.gap = 10, .right_has_place = true}), 8);
  model.class_tables[kPairTable].clear();
}

TEST(FontFit, ConcludesWidthsFromThoseOfOtherCharacters) {
  COMBINATION_MODEL& model = recog_context().model;
  const CLASSIND before = std::exchange(model.classes, {});
  classind_alloc(model.classes, 0);
  for (const char16_t code : {u'm', u'n'}) classind_find_or_add_char(model.classes, code);
  model.widths.resize(3);
  // The 'm' is not measured itself; its width comes from class 1, the 'n': 10 * 1.5 + 2 = 17.
  const CLASS_MODEL_ENTRY from_n{.key = 1, .scale = 1.5F, .offset = 2};
  model.class_tables[kFontTable] = {{.entries = {&from_n, 1}, .on_left = {}, .on_right = {}}, {}};
  DLIST<FONT_RECORD> fonts;
  fonts.append_at_end(new FONT_RECORD);
  font_alloc_class_stats(*fonts.front(), 1, 2);
  stat_block_add(font_class_to_measure(*fonts.front(), 1)->width, 10);
  fonttab_build(page_fonts(), fonts, model.classes);

  const auto width = [](char16_t code, int font) {
    return font_fit_score(choice_init_single(CHOICE_SOURCE::CSEL, 0, code), font);
  };
  EXPECT_FLOAT_EQ(width(u'n', 1), 10);
  EXPECT_FLOAT_EQ(width(u'm', 1), 17);
  EXPECT_FLOAT_EQ(width(u'm', 0), 0);

  fonttab_clear(page_fonts());
  model.class_tables[kFontTable].clear();
  model.widths.clear();
  model.classes = before;
}

}  // namespace
}  // namespace tevk
