/*
 * Decides whether a word can belong to a font, and searches lists of fonts for the best one. The
 * conflict tests reject by heights, pitch and slant; both searches use a stricter test of the
 * heights, with t tests, and rank the remaining fonts by their ink. A height that is estimated on
 * either side is no evidence, so the estimate flags go along with the heights through all these
 * checks.
 */
#include "engine/recog/fonts/font_tests.h"

#include <cstdlib>

#include "engine/recog/fonts/ink_match.h"
#include "engine/recog/fonts/student_test.h"
#include "host/base/numbers.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr float kLeastHeightSpread = 0.5F;  // pixels

/// Where one of the two is estimated, nothing speaks against them.
bool heights_are_near(const FontSizes& font, const WordMetrics& word) {
  const HeightTolerance tolerance = height_tolerance(font, word.heights);
  const bool any_x = font.x_height_estimated || word.x_height_estimated;
  const bool any_cap = font.cap_height_estimated || word.cap_height_estimated;
  return (any_x || std::abs(word.heights.x_height - font.x_height) <= tolerance.x_height) &&
         (any_cap || std::abs(word.heights.cap_height - font.cap_height) <= tolerance.cap_height);
}

bool is_measured_in_both(const FontSizes& font, const WordMetrics& word) {
  return !(font.x_height_estimated || word.x_height_estimated) ||
         !(font.cap_height_estimated || word.cap_height_estimated);
}

/// The word's letters fit the font's heights as well as their own.
bool letters_fit_font(const FONT_WORD& word, const FontSizes& font, const WordMetrics& metrics) {
  // A misfit below 1 passes at once. Otherwise the font's heights may do no worse than the word's
  // own: with an own misfit of 3, 3 passes and 4 fails.
  const int misfit = score_word_metrics(word, {font.x_height, font.cap_height, font.depth}).misfit;
  return misfit < 1 || misfit <= metrics.misfit;
}

bool word_heights_fit_font(const FONT_WORD& word, const FONT_RECORD& font, const WordMetrics& metrics) {
  const FontSizes sizes = font_get_sizes(font);
  const auto fit_of = [&font](FontHeight height, int value, bool any_estimated) {
    // An estimated height gets 0, which speaks neither for the font nor against it.
    if (any_estimated) return 0;
    return t_test_value_in_sample(summary_of(font.heights[height]), static_cast<float>(value), kLeastHeightSpread);
  };
  const int x_fit = fit_of(kXHeight, metrics.heights.x_height, sizes.x_height_estimated || metrics.x_height_estimated);
  const int cap_fit =
      fit_of(kCapHeight, metrics.heights.cap_height, sizes.cap_height_estimated || metrics.cap_height_estimated);
  // One clear rejection is enough, even where the other height fits.
  if (x_fit == -2 || cap_fit == -2) return false;
  if (x_fit > 0 && cap_fit > 0) return true;
  if ((x_fit < 0 && cap_fit < 0) || !is_measured_in_both(sizes, metrics) || !heights_are_near(sizes, metrics)) {
    return false;
  }
  // With an estimated x-height and a cap height that fits, the results are 0 and 1, and the font
  // is taken. For 1 and -1, or for 0 and 0, the letters themselves have to decide.
  return (cap_fit > 0 && x_fit >= 0) || (x_fit > 0 && cap_fit >= 0) || letters_fit_font(word, sizes, metrics);
}

int sign_of(int value) { return (value > 0) - (value < 0); }

}  // namespace

bool font_height_conflict(const FONT_WORD& word, const FONT_RECORD& font, const WordMetrics& metrics) {
  const FontSizes sizes = font_get_sizes(font);
  // No height is known on both sides, so they can't be compared. That counts as a conflict unless
  // the word's metrics are themselves estimated.
  if (!is_measured_in_both(sizes, metrics)) return !metrics.is_estimated();
  return !heights_are_near(sizes, metrics) || !letters_fit_font(word, sizes, metrics);
}

bool font_pitch_conflict(const FONT_WORD& word, const FONT_RECORD& font) {
  return opposed(word.pitch_sign(), font.pitch_balance);
}

bool font_style_vote_conflict(const FONT_WORD& word, const FONT_RECORD& font) {
  return opposed(word.slant_vote, font.italic_balance);
}

int serif_style(const FONT_WORD& word) {
  const WordStyleCounts counts = word.style_counts();
  if (counts.serif > 0 && counts.sans == 0) return 1;
  return counts.sans > 0 && counts.serif == 0 ? -1 : 0;
}

bool word_style_matches_font(const FONT_WORD& word, const FONT_RECORD& font) {
  const WordStyleCounts counts = word.style_counts();
  if (counts.other > 0) return false;
  // A word with neither serif nor sans letters fits either kind of font, but a font with a balance
  // of 0 matches no word.
  return (counts.sans == 0 && font.serif_balance >= 1) || (counts.serif == 0 && font.serif_balance < 0);
}

ListedFont find_list_font_for_word(const FontQuery& query, const DLIST<FONT_RECORD>& fonts) {
  const FONT_WORD& word = query.word;
  ListedFont best;
  int best_match = 0;
  int number = 0;
  for (FONT_RECORD* font : fonts) {
    // Counted before the tests, so fonts that are passed over still have their place.
    ++number;
    // Stricter than the vote conflict: a word with a slant vote also passes over a font whose
    // balance is 0, as 1 and 0 differ.
    if (word.slant_vote != 0 && sign_of(word.slant_vote) != sign_of(font->italic_balance)) continue;
    if (font_pitch_conflict(word, *font) || !word_heights_fit_font(word, *font, query.metrics)) continue;
    const int match = word_font_match(word, *font, query.weight_offset);
    // A match of 0 isn't enough, and among equals the earliest font stays.
    if (match > best_match) {
      best_match = match;
      best = {font, number};
    }
  }
  return best;
}

FONT_RECORD* find_page_font_for_word(const FontQuery& query, int threshold, int slant_hint) {
  const FONT_WORD& word = query.word;
  FONT_RECORD* best = nullptr;
  for (const auto& font : page_fonts().fonts) {
    // Page font slots may be null.
    if (!font || opposed(slant_hint, font->italic_balance) || font_style_vote_conflict(word, *font) ||
        font_pitch_conflict(word, *font) || !word_heights_fit_font(word, *font, query.metrics) ||
        !word_style_matches_font(word, *font)) {
      continue;
    }
    const int score = -word_font_mismatch(word, *font, query.weight_offset);
    // The threshold rises with each better font: from 2, a mismatch of -3 scores 3 and wins, and
    // then another 3 doesn't.
    if (score > threshold) {
      threshold = score;
      best = font.get();
    }
  }
  return best;
}

}  // namespace tevk
