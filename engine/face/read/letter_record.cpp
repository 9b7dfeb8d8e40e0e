#include "engine/face/read/letter_record.h"

#include <algorithm>
#include <cmath>

#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/regions/text_line.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD slant_of_each_letter{0};
// 0: a word is as italic as its font; 1: its own letters can make it so; 2: they can also make it upright.
INT_THRESHOLD italic_by_word{1};

/// The origin that tells the letters of this engine from those of others, and a mark that all of them carry.
constexpr Flags<LetterMark> kReadHere{0x5E0};

/// From a cost in tenths, where 0 is sure, to 0 for sure and 99 for unsure.
int confidence_of(const CHOICE& choice) {
  constexpr double kCostOfE = 35577.0;  // of a probability of 1 / e
  return static_cast<int>((1.0 - std::exp(10 * choice.CLP / kCostOfE)) * 99);
}

bool is_italic(const CHAR_GROUP& group, int font_id, int vote) {
  if (slant_of_each_letter) return group_cached_slant(group).x != 0;
  const bool font_is_italic = fonttab_is_italic(page_fonts(), font_id);
  if (italic_by_word == 0) return font_is_italic;
  if (italic_by_word == 1) return vote > 0 || font_is_italic;
  return vote > 0 || (vote == 0 && font_is_italic);
}

/// One bit of a pair, or neither when the vote is 0.
void set_by_vote(Flags<LetterStyle>& style, int vote, LetterStyle above, LetterStyle below) {
  style.set(above, vote > 0);
  style.set(below, vote < 0);
}

Flags<LetterStyle> style_of(const CHAR_GROUP& group, int font_id, const LetteredWord& word) {
  const FONT_TABLE& fonts = page_fonts();
  Flags<LetterStyle> style = is_italic(group, font_id, word.italic_vote) ? LetterStyle::Italic : LetterStyle::Upright;
  set_by_vote(style, fonttab_weight_score(fonts, font_id), LetterStyle::Bold, LetterStyle::Regular);
  set_by_vote(style, fonttab_style_value(fonts, font_id), LetterStyle::Serif, LetterStyle::SansSerif);
  style.set(has_fixed_pitch(word.arc) ? LetterStyle::FixedPitch : LetterStyle::Proportional);
  style.set(LetterStyle::Underlined, group.underline_width != 0);
  style.set(LetterStyle::Subscript, group.flags.has(GroupFlag::subscript));
  style.set(LetterStyle::Superscript, group.flags.has(GroupFlag::superscript));
  style.set(LetterStyle::SmallCapital, group.flags.has(GroupFlag::small_capital));
  return style;
}

/// Ascenders are higher than capitals in many fonts: they tell the size only where there are hardly any capitals.
double capital_height(const FONT_RECORD& font) {
  constexpr int kEnough = 3;
  const StatBlock& capitals = font.heights[kUpperCaseHeight];
  return capitals.count >= kEnough ? capitals.mean : font.heights[kCapHeight].mean;
}

}  // namespace

LETTER make_letter_record(const WORD_ENTRY& character, const LetteredWord& word) {
  const CHAR_RESULT& result = *character.result;
  const CHAR_GROUP& group = *result.first_group;
  const int font_id = static_cast<int>(word.arc.start->font);
  const FONT_RECORD* font = fonttab_get(page_fonts(), font_id);

  LETTER letter;
  letter.set_box(to_rect(result.box));
  letter.baseline = static_cast<uint16_t>(group.rows.base);
  letter.font_size = static_cast<uint16_t>(font ? capital_height(*font) : group.rows.base - group.rows.top);
  if (font && group.flags.has(GroupFlag::small_capital)) {
    letter.font_size = static_cast<uint16_t>(font->full_capital_height);
  }
  letter.weight = static_cast<uint8_t>(font ? std::clamp<double>(font->filledness.mean * 100, 0, 255) : 0);
  letter.style = style_of(group, font_id, word);
  letter.marks = kReadHere;
  letter.marks.set(LetterMark::FullCapital, group.flags.has(GroupFlag::full_capital));
  if (character.choice) {
    letter.code = choice_code_at(*character.choice, 0);
    letter.set_confidence(confidence_of(*character.choice));
  }
  return letter;
}

}  // namespace tevk
