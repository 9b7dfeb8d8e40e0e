#include "engine/recog/fonts/line_gaps.h"

#include <gtest/gtest.h>

#include "engine/model/fonts/font_record.h"
#include "engine/model/regions/text_line.h"

namespace tevk {
namespace {

/// The letter gaps that a line gets of its own, when so many have one width in a font with 0 pixels between letters and
/// 10 between words.
std::vector<float> own_letter_gaps(int width, int count) {
  auto* font = new FONT_RECORD;
  font_alloc_class_stats(*font, 1, 0);
  font->reference_size = 13;
  font->letter_gap = {.mean = 0, .spread = 1, .count = 100};
  font->word_gap = {.mean = 10, .spread = 1, .count = 100};
  font->letter_gaps.set_min_max(-20, 20);
  font->letter_gaps.add(width, count);
  DLIST<FONT_RECORD> fonts;
  fonts.append_at_end(font);
  fonttab_build(page_fonts(), fonts, {});
  TEXT_LINE line;
  note_line_letter_gap_shift(line);
  fonttab_clear(page_fonts());
  std::vector<float> gaps;
  for (const FONT_LINE_GAP& gap : line.font_gaps) gaps.push_back(gap.letter_gap.mean);
  return gaps;
}

TEST(LineGaps, AreNotedForLettersThatAreSetApart) {
  EXPECT_EQ(own_letter_gaps(0, 20), std::vector<float>{});
  EXPECT_EQ(own_letter_gaps(4, 20), std::vector<float>{4});
  EXPECT_EQ(own_letter_gaps(6, 4), std::vector<float>{6});
  EXPECT_EQ(own_letter_gaps(6, 20), std::vector<float>{});  // spaces that were missed
}

}  // namespace
}  // namespace tevk
