/*
 * Decides whether neighbouring digits, perhaps with a sign between them, belong to one number, and
 * edits the spaces to match. Distances between centres are held against a limit taken from the
 * word's font or, without one, from the digit width; strokes and boxes are measured apart, so
 * their sum is held against twice the limit. Mind the answers: join_one_to_digit says true when it
 * has joined, the two tests say false.
 */
#include "engine/recog/spacing/digit_spaces.h"

#include <algorithm>

#include "engine/model/regions/region.h"
#include "engine/params/recog.h"
#include "engine/recog/spacing/pair_gaps.h"
#include "engine/recog/spacing/space_tests.h"

namespace tevk {
namespace {

// The distance from which on two digits belong to two numbers, in places, where the font tells none; and how far gaps
// around a sign reach into those between words.
DOUBLE_THRESHOLD spacing_digit_punct_high{1.25};
DOUBLE_THRESHOLD spacing_digit_punct_low{0.5};
constexpr float kPlacesOfNumber = 1.75F;

CentreOffset distance(const PathCell& left, const PathCell& right, const POLY_REGN& region) {
  return pair_centre_offset({left.result, left.choice}, {right.result, right.choice}, region.groups);
}

/// What a word's font has between its letters and digits, on the word's line.
struct DigitFont {
  const FONT_RECORD* font;
  float letter_gap = 0;
  float word_gap = 0;
  float line_shift = 0;  // how much wider the line is set

  explicit DigitFont(const WORD_ARC& word) : font(fonttab_get(page_fonts(), word.font)) {
    if (!font) return;
    letter_gap = font->letter_gap.mean;
    word_gap = font->word_gap.mean;
    const TEXT_LINE* line = word.start->text_line;
    const FONT_LINE_GAP* own = has_wide_gaps() && line ? font_gap_of_line(*line, word.font) : nullptr;
    // The line can only widen the font's gaps. With a letter gap of 10 in the font and 14 on the
    // line, the shift is 4, taken before letter_gap is overwritten.
    if (!own || own->letter_gap.mean <= letter_gap) return;
    line_shift = own->letter_gap.mean - letter_gap;
    letter_gap = own->letter_gap.mean;
    word_gap = own->word_gap.mean;
  }

  bool has_wide_gaps() const { return font && font->wide_digit_distance.count != 0; }
  // Only to be asked after has_wide_gaps, which makes sure of the font.
  float wide_distance() const { return font->wide_digit_distance.mean; }
};

void join(const PathCell& left, SPACE_EDITS& edits) {
  if (CHAR_GROUP* space = SPACE_EDITS::space_behind(left.result)) edits.remove(*space);
}

/// By how the font sets signs among its digits.
bool are_one_number(const DigitFont& font, float distances, float limit, float digit_width) {
  if (!font.font || font.font->digit_punctuation_vote <= 0) return false;
  // With digits 20 wide, 1.75 places are 35: a wide distance of 30 keeps the numbers apart, one of
  // 40 doesn't.
  const bool keeps_apart = font.has_wide_gaps() && kPlacesOfNumber * digit_width > font.wide_distance();
  return !keeps_apart && distances <= 2 * limit;
}

}  // namespace

bool are_placed_digits(const PathCell& left, const PathCell& right, float digit_width) {
  const auto fits = [digit_width](const PathCell& cell) {
    return cell.is_single_digit() && static_cast<float>(cell.result.box.width()) <= digit_width;
  };
  return digit_width > 0 && fits(left) && fits(right);
}

bool join_one_to_digit(const PathCell& left, const PathCell& right, SPACE_EDITS& edits) {
  // From centre to centre, in widths of the other digit's ink; a space would make it 1.7 or more.
  constexpr float kFarthest = 1.45F;
  // Exactly one of the two must be a 1; pairs such as 11 and 23 are left to other tests.
  if (!left.is_single_digit() || !right.is_single_digit() || (left.code() == u'1') == (right.code() == u'1')) {
    return false;
  }
  const PathCell& other = left.code() == u'1' ? right : left;
  const float farthest = kFarthest * static_cast<float>(other.result.box.width());
  if (distance(left, right, edits.region()).boxes > farthest) return false;
  join(left, edits);
  return true;
}

bool test_digit_pair(const PathCell& left, const PathCell& right, float digit_width, SPACE_EDITS& edits) {
  const auto [strokes, boxes] = distance(left, right, edits.region());
  const DigitFont font(left.word);
  // Halfway between a digit's width and the font's wide distance: 20 and 32 give 26, plus the
  // line's shift. Without a wide distance, 1.25 places give 25.
  float limit = font.has_wide_gaps() ? (digit_width + font.wide_distance()) / 2 + font.line_shift
                                     : static_cast<float>(spacing_digit_punct_high) * digit_width;
  limit = std::max(limit, static_cast<float>(spacing_digit_gap_factor) * digit_width);
  const CHAR_GROUP* space = SPACE_EDITS::space_behind(left.result);
  const float sum = strokes + boxes;
  // At a limit of 25, distances of 27 and 24 make a space. 26 and 24 hit the double limit exactly,
  // and then a space that is already there decides.
  const bool is_space = std::min(strokes, boxes) >= limit || sum > 2 * limit || (space && sum == 2 * limit);
  if (!is_space) {
    join(left, edits);
    return false;
  }
  // False as well when the space was real before: the answer tells of a change, not of a space.
  return !(space && space->space_kind == BreakKind::real) && edits.make_real(left.result, right.result);
}

bool test_digit_punctuation(const PathCell& left, const PathCell& sign, const PathCell& right, float digit_width,
                            SPACE_EDITS& edits) {
  log_judged_gap();
  const auto [strokes, boxes] = distance(left, right, edits.region());
  DigitFont font(left.word);
  if (!font.font) font.word_gap = static_cast<float>(spacing_digit_punct_low) * digit_width;
  // Measured from digit to digit across the sign, so the limit is larger than for a pair: 20 and
  // 32 give 36, and 2.25 places give 45.
  float limit = font.has_wide_gaps() ? digit_width + font.wide_distance() / 2 + font.line_shift
                                     : static_cast<float>(1 + spacing_digit_punct_high) * digit_width;
  limit = std::max(limit, static_cast<float>(1 + spacing_digit_gap_factor) * digit_width);

  // Stays so for settings other than 1 and 2, which join without a test.
  bool is_one_number = true;
  if (spacing_punc_fix == 2) {
    is_one_number = are_one_number(font, strokes + boxes, limit, digit_width);
  } else if (spacing_punc_fix == 1) {
    const SignGaps gaps = gaps_around_sign({left.result, left.choice}, sign.result, {right.result, right.choice},
                                           digit_width, edits.region().groups);
    // At a factor of 0.5 this is the middle between both gaps: 4 and 16 give 10. The wider side of
    // the sign must keep within it.
    const float least = (font.letter_gap + font.word_gap) * static_cast<float>(spacing_digit_punct_low);
    is_one_number = strokes + boxes < 2 * limit && std::max(gaps.before, gaps.behind) <= least;
  }
  if (is_one_number) {
    join(left, edits);
    join(sign, edits);
    return false;
  }
  // Kept in a variable so that both sides are tested, whatever the first one answers.
  const bool parts_left = test_space(left, sign, digit_width, edits);
  return test_space(sign, right, digit_width, edits) || parts_left;
}

}  // namespace tevk
