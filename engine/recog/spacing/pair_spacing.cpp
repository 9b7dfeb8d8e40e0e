#include "engine/recog/spacing/pair_spacing.h"

#include <algorithm>
#include <cmath>

#include "engine/model/fonts/font_statistics.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/spacing/pair_gaps.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

// How far the gaps between words spread: at least so much of their mean, as much as keeps them within so many spreads
// of the gaps between letters, or other characters, and at most so many times as far as these.
DOUBLE_THRESHOLD pair_gap_floor_ratio{0.0625};
DOUBLE_THRESHOLD pair_letter_ratio{4.0};
DOUBLE_THRESHOLD pair_other_ratio{6.0};
DOUBLE_THRESHOLD pair_spread_ratio{4.0};

DOUBLE_THRESHOLD pair_digit_factor{0.5};  // of a figure's width: the gap between two numbers
INT_THRESHOLD pair_plain_midpoint{0};     // the middle of both gaps parts them, however far they spread
INT_THRESHOLD pair_digit_punct_rule{0};   // signs stand as far from figures of other words as figures do

constexpr char16_t kBullet = u'\u2022';
constexpr float kSmallestLetterSpread = 0.5F;
constexpr float kSmallestWordSpread = 1.0F;
constexpr float kLeastHookDepth = 0.125F;  // of a J below its line, in x-heights

struct FontGaps {
  SampleSummary words;
  SampleSummary letters;
  SampleSummary figures;
  float x_height = 0;
};

char16_t code_of(const SpacedCharacter& character) { return character.choice.codes[0]; }
bool is_digit(const SpacedCharacter& character) {
  return character.choice.code_count == 1 && ChrUIsDigit(code_of(character));
}

/// The fewer gaps were measured between words of the font, the more those of a related one count.
SampleSummary word_gap_of(const FONT_RECORD& font, const SampleSummary& letter_gap) {
  constexpr int kFewGaps = 50;
  SampleSummary gap = font.word_gap;
  if (gap.count >= kFewGaps) return gap;
  const int related_id = fonttab_related_font(page_fonts(), font.font_index, kFewGaps);
  const FONT_RECORD& related = *fonttab_get(page_fonts(), related_id);
  const float related_x = related.heights[kXHeight].mean;
  if (&related == &font || related_x <= 0) return gap;
  const float size = font.heights[kXHeight].mean / related_x;
  const float lent = letter_gap.mean + size * (related.word_gap.mean - related.letter_gap.mean);
  gap.mean += (lent - gap.mean) * static_cast<float>(kFewGaps - gap.count) / kFewGaps;
  return gap;
}

/// The gaps of the words' fonts, those of the narrower one when there are two, and those of the line where it differs
/// from the page. No word gap stands for no font.
FontGaps gaps_of_fonts(const SpacedCharacter& left, const SpacedCharacter& right) {
  int id = left.word.font ? left.word.font : right.word.font;
  if (id == 0) id = fonttab_nearest_xheight(page_fonts(), *left.result.first_group);
  const FONT_RECORD* font = fonttab_get(page_fonts(), id);
  if (!font) return {};
  const FONT_RECORD* other = right.word.font != id ? fonttab_get(page_fonts(), right.word.font) : nullptr;
  if (other && other->word_gap.mean < font->word_gap.mean) font = other;
  const SampleSummary letter_gap = fonttab_hist0_estimate(page_fonts(), font->font_index);
  FontGaps gaps{word_gap_of(*font, letter_gap), letter_gap, font->digit_gap, font->heights[kXHeight].mean};

  const TEXT_LINE* line = right.word.start->text_line;
  if (!line) return gaps;
  const auto take = [&gaps](const FONT_LINE_GAP* own, bool if_narrower) {
    if (!own || (if_narrower && own->word_gap.mean >= gaps.words.mean)) return;
    gaps.words = own->word_gap;
    gaps.letters = own->letter_gap;
  };
  take(font_gap_of_line(*line, id), other != nullptr);
  if (other) take(font_gap_of_line(*line, right.word.font), true);
  return gaps;
}

/// What the shapes of the two characters take from the gap between them.
float shape_correction(const SpacedCharacter& left, const SpacedCharacter& right, float x_height,
                       bool figures_have_places, const POLY_REGN& region) {
  const bool is_italic = left.word.flags.has(ArcFlag::italic) || right.word.flags.has(ArcFlag::italic);
  if (code_of(left) == kBullet) return 0;
  const int base = right.result.first_group->rows.base;
  const bool has_hook = (code_of(right) == u'j' || code_of(right) == u'J') &&
                        static_cast<float>(right.result.box.bottom - base) > kLeastHookDepth * x_height;
  if (is_italic || !has_hook) {
    return pair_gap_score_letters(left.choice, right.choice,
                                  {.x_height = x_height,
                                   .italic = is_italic,
                                   .left_has_place = figures_have_places && is_digit(left),
                                   .right_has_place = figures_have_places && is_digit(right)});
  }
  // The hook of a j reaches under the letter before it; a serif on its stem counts as that of an i does.
  I2BOX stem;
  groups_extent_in_rows(right.result, right.result.first_group->rows.mean, base + 1, region.groups, stem);
  return stem.left <= stem.right ? static_cast<float>(stem.left - right.result.box.left) : 0;
}

float centre_of_digit(const SpacedCharacter& digit, const POLY_REGN& region) {
  if (code_of(digit) == u'1') return static_cast<float>(result_mean_outline_measure(digit.result, region.groups));
  return static_cast<float>(digit.result.box.left + digit.result.box.right) / 2;
}

/// Figures of one width: their gaps are measured between the places that they take, not between their ink.
void set_figure_gaps(const SpacedCharacter& left, const SpacedCharacter& right, float width, const POLY_REGN& region,
                     FontGaps& gaps, float& correction) {
  const float letter_gap = gaps.letters.mean;
  const auto add_ink_margin = [&](float ink_beyond_place) {
    if (ink_beyond_place < 0) correction += letter_gap / 2 + ink_beyond_place;
  };
  if (is_digit(left)) {
    add_ink_margin(static_cast<float>(left.result.box.right) - centre_of_digit(left, region) - width / 2);
  }
  if (is_digit(right)) {
    add_ink_margin(centre_of_digit(right, region) - static_cast<float>(right.result.box.left) - width / 2);
  }
  const float figure_gap = width * static_cast<float>(pair_digit_factor) + letter_gap;
  const float least_gap = 2 * letter_gap + 1;
  if (is_digit(left) && is_digit(right)) {
    if (figure_gap < gaps.words.mean) gaps.words.mean = figure_gap > 2 * letter_gap ? figure_gap : least_gap;
  } else if (pair_digit_punct_rule && (is_digit(left) || is_digit(right)) &&
             !ChrUIsAlNum(code_of(is_digit(left) ? right : left))) {
    gaps.words.mean = std::max({gaps.words.mean, figure_gap, least_gap});
    if (code_of(left) == u'+' || code_of(left) == u'-') gaps.words.mean += letter_gap;
    gaps.words.spread = gaps.letters.spread = std::max(gaps.words.spread, gaps.letters.spread);
  }
}

/// Keeps the spreads in proportion to the gaps.
void bound_spreads(bool between_letters, FontGaps& gaps) {
  SampleSummary& words = gaps.words;
  SampleSummary& letters = gaps.letters;
  letters.spread = std::max(letters.spread, kSmallestLetterSpread);
  words.spread = std::max(
      {words.spread, kSmallestWordSpread, letters.spread, words.mean * static_cast<float>(pair_gap_floor_ratio)});
  const auto ratio = static_cast<float>(between_letters ? pair_letter_ratio : pair_other_ratio);
  const float distance = words.mean - letters.mean;
  if (distance / (letters.spread + words.spread) > ratio) words.spread = distance / ratio - letters.spread;
  words.spread = std::min(words.spread, letters.spread * static_cast<float>(pair_spread_ratio));
}

/// Where both kinds of gaps are as many spreads away.
float gap_between(const FontGaps& gaps) {
  const SampleSummary& words = gaps.words;
  const SampleSummary& letters = gaps.letters;
  const float middle = (letters.mean + words.mean) / 2;
  const float difference = letters.spread * letters.spread - words.spread * words.spread;
  if (pair_plain_midpoint || std::abs(difference) <= 0.001F) return middle;
  const float step = words.spread * letters.spread * (words.mean - letters.mean);
  const auto lies_between = [&](float gap) { return letters.mean <= gap && gap <= words.mean; };
  float gap =
      (words.mean * letters.spread * letters.spread - letters.mean * words.spread * words.spread + step) / difference;
  if (!lies_between(gap)) gap -= 2 * step / difference;
  return lies_between(gap) ? gap : middle;
}

}  // namespace

SpaceThreshold pair_space_threshold(const SpacedCharacter& left, const SpacedCharacter& right, const POLY_REGN& region,
                                    float digit_width, float outer_gap) {
  FontGaps gaps = gaps_of_fonts(left, right);
  if (gaps.words.mean <= 0) return {};
  if (outer_gap > 0) {
    gaps.words.mean += outer_gap - gaps.letters.mean;
    gaps.letters.mean = outer_gap;
  }
  const float shapes = shape_correction(left, right, gaps.x_height, digit_width > 0, region);
  float correction = std::clamp(shapes, -gaps.words.mean, gaps.words.mean);
  if (digit_width > 0) {
    set_figure_gaps(left, right, digit_width, region, gaps, correction);
  } else if (is_digit(left) && is_digit(right) && gaps.figures.count > 0) {
    gaps.words.mean = gaps.figures.mean;
    correction /= 2;
  }
  bound_spreads(ChrUIsAlpha(code_of(left)) && ChrUIsAlpha(code_of(right)), gaps);
  return {.gap = gap_between(gaps), .correction = correction, .word_gap = gaps.words, .letter_gap = gaps.letters};
}

}  // namespace tevk
