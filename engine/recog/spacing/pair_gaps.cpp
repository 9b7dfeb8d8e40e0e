/*
 * Turns raw distances between read characters into figures that can be compared. Letter gaps are
 * normalised by the class tables of the recognition model, scaled to the print's x-height;
 * character widths come from the font's records or are estimated from another class. The remaining
 * functions measure between centres and around a sign, with thin strokes placed by their outline
 * rather than by their box. Nothing is kept between calls.
 */
#include "engine/recog/spacing/pair_gaps.h"

#include <algorithm>
#include <cstddef>
#include <vector>

#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/result_measures.h"
#include "engine/recog/recog_context.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

/// Of the print that the model was measured on, in pixels.
constexpr float kUsualXHeight = 21;

/// Classes that the model doesn't know count as the first one.
std::size_t class_of(const CHOICE& choice) {
  // A negative index would wrap to a huge one when cast to an unsigned type.
  return static_cast<std::size_t>(std::max(class_index_of_choice(choice), 0));
}

bool starts_with_letter(const CHOICE& choice) { return ChrUIsAlpha(choice_code_at(choice, 0)); }

/// Twice its middle column.
double centre_column(const ReadCharacter& character, const DLIST<CHAR_GROUP>& groups) {
  const auto& [result, choice] = character;
  const bool is_one = choice.code_count == 1 && choice.codes[0] == u'1';
  // Doubled, so that box edges can be added without halving; pair_centre_offset divides by 2 at
  // the end.
  return is_one ? 2 * result_mean_outline_measure(result, groups) : result.box.left + result.box.right;
}

/// A stroke fills its place unevenly.
float centre_of_place(const ReadCharacter& digit, const DLIST<CHAR_GROUP>& groups) {
  const auto& [result, choice] = digit;
  if (choice.codes[0] == u'1' || choice.codes[0] == u'l') {
    return static_cast<float>(result_mean_outline_measure(result, groups));
  }
  return static_cast<float>(result.box.left + result.box.right) / 2;
}

}  // namespace

float pair_gap_score_letters(const CHOICE& left, const CHOICE& right, const PairGap& pair) {
  if (pair.letters_only && !(starts_with_letter(left) && starts_with_letter(right))) return 0;
  const std::vector<CLASS_MODEL_RECORD>& records =
      recog_context().model.class_tables[pair.italic ? kItalicPairTable : kPairTable];
  const std::size_t left_class = class_of(left);
  const std::size_t right_class = class_of(right);
  // A class beyond the table leaves the gap as measured.
  if (std::max(left_class, right_class) >= records.size()) return pair.gap;
  const float size = pair.x_height > 0 ? pair.x_height / kUsualXHeight : 1;
  for (const CLASS_MODEL_ENTRY& entry : records[left_class].entries) {
    if (entry.key == static_cast<int>(right_class) && entry.scale + 1 != 0) {
      // An entry for this very pair goes before the general values of the two sides. At an
      // x-height of 42, an offset of 3 and a scale of 0.5 turn a gap of 9 into (9 - 6) / 1.5 = 2.
      return (pair.gap - size * entry.offset) / (entry.scale + 1);
    }
  }
  const PairSide& on_left = records[left_class].on_left;
  const PairSide& on_right = records[right_class].on_right;
  const float spread = on_left.spread + on_right.spread + 1;
  // A side that has a place adds nothing to the usual gap, though its spread still counts in the
  // divisor.
  const float usual = (pair.left_has_place ? 0 : on_left.mean) + (pair.right_has_place ? 0 : on_right.mean);
  return spread == 0 ? pair.gap : (pair.gap - size * usual) / spread;
}

float font_fit_score(const CHOICE& choice, int font_id) {
  const FONT_TABLE& fonts = page_fonts();
  const FONT_RECORD* font = fonttab_get(fonts, font_id);
  if (!font) return 0;
  // A width that the font has for the class itself goes before any estimate.
  if (const float width = fonttab_class_width(fonts, choice, font_id).width; width > 0) return width;
  const std::vector<CLASS_MODEL_RECORD>& records =
      recog_context().model.class_tables[fonttab_is_italic(fonts, font_id) ? kItalicFontTable : kFontTable];
  const std::size_t class_id = class_of(choice);
  if (class_id >= records.size()) return 0;
  for (const CLASS_MODEL_ENTRY& entry : records[class_id].entries) {
    const FONT_CLASS_STATS* known = font_class(*font, entry.key);
    // The first listed class with a width in this font decides. A width of 20 with scale 0.9 and
    // offset 1 gives 19.
    if (known && known->width.mean > 0) return known->width.mean * entry.scale + entry.offset;
  }
  return 0;
}

CentreOffset pair_centre_offset(const ReadCharacter& left, const ReadCharacter& right,
                                const DLIST<CHAR_GROUP>& groups) {
  const int left_sum = left.result.box.left + left.result.box.right;
  const int right_sum = right.result.box.left + right.result.box.right;
  // The two values can differ only where a '1' takes part. Boxes 10..20 and 30..44 have sums of 30
  // and 74, so their centres are 22 apart.
  return {static_cast<float>((centre_column(right, groups) - centre_column(left, groups)) / 2),
          static_cast<float>(right_sum - left_sum) / 2};
}

SignGaps gaps_around_sign(const ReadCharacter& left, const CHAR_RESULT& sign, const ReadCharacter& right,
                          float digit_width, const DLIST<CHAR_GROUP>& groups) {
  // A digit ends at its place or its box, whichever reaches further towards the sign. With a
  // centre of 50, a width of 20 and a box up to 55 it ends at 60, so a sign that starts at 62 has
  // a gap of 2.
  const float left_end =
      std::max(centre_of_place(left, groups) + digit_width / 2, static_cast<float>(left.result.box.right));
  const float right_start =
      std::min(centre_of_place(right, groups) - digit_width / 2, static_cast<float>(right.result.box.left));
  return {static_cast<float>(sign.box.left) - left_end, right_start - static_cast<float>(sign.box.right)};
}

}  // namespace tevk
