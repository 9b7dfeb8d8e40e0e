/*
 * Finds, line by line, the fonts whose letter or word gaps differ from their page averages, and
 * notes them in the line's font_gaps. The steps use separate samples of each font: gaps between
 * words of the same font, letter gaps, and word gaps with their split samples. For one line the
 * letter step must come before the word step: it appends its entry without looking for an earlier
 * one, while the word step looks for that entry and refines it. The spreads summed over lines
 * serve the word step in one spread mode, so they should be gathered beforehand.
 */
#include "engine/recog/fonts/line_gaps.h"

#include <algorithm>
#include <cmath>

#include "engine/model/fonts/font_statistics.h"
#include "engine/model/regions/text_line.h"
#include "engine/params/recog.h"
#include "engine/recog/fonts/student_test.h"

namespace tevk {
namespace {

constexpr float kLeastLetterGapSpread = 0.5F;  // pixels
constexpr float kLeastWordGapSpread = 1.0F;
constexpr int kFewestGaps = 3;
constexpr int kFewestOfText = 8;  // gaps in a line of running text

template <class Visit>
void for_fonts(Visit visit) {
  for (const auto& font : page_fonts().fonts) {
    if (font) visit(*font);
  }
}

FONT_LINE_GAP* find_gap(TEXT_LINE& line, const FONT_RECORD& font) {
  const auto found = std::ranges::find(line.font_gaps, font.font_index, &FONT_LINE_GAP::font);
  return found == line.font_gaps.end() ? nullptr : &*found;
}

/// Gaps between words of one font count ten times.
SampleSummary in_tenths(SampleSummary summary) {
  // Whole division: 25 becomes 2, and anything below 10 becomes 0, which the t-test leaves
  // undecided.
  summary.count /= 10;
  return summary;
}

// Being smaller isn't enough: the means must also differ beyond the 99% limit, so thin samples
// never count as narrower.
bool is_narrower(const SampleSummary& gap, const SampleSummary& page_gap) {
  return gap.mean < page_gap.mean && t_test_two_means(gap, page_gap, kLeastWordGapSpread) == Sameness::different;
}

/// Word gaps that are narrower than on the rest of the page, but still clear of the letter gaps.
void note_narrow_word_gap(TEXT_LINE& line, const FONT_RECORD& font, const SampleSummary& gap) {
  const SampleSummary& letters = font.letter_gap;
  FONT_LINE_GAP* noted = find_gap(line, font);
  if (!noted) {
    // With letter gaps of 2, a page word spread of 1.5 and line gaps of 6 ± 1, 3.5 < 5 holds and
    // the line gets an entry. The letter gap stays that of the page, as nothing was found about it
    // in this line.
    if (letters.mean + font.word_gap.spread < gap.mean - gap.spread && letters.mean <= font.reference_size) {
      line.font_gaps.push_back({font.font_index, gap, {letters.mean, font.word_gap.spread, font.word_gap.count}});
    }
  } else if (gap.mean - gap.spread > noted->letter_gap.mean + gap.spread && letters.mean > noted->letter_gap.mean) {
    noted->word_gap.mean = gap.mean;
    noted->word_gap.count = gap.count;
  }
}

void compare_word_gaps(TEXT_LINE& line, const FONT_RECORD& font) {
  SampleSummary gap = font_hist_stats_or_default(font, font.word_gaps);
  if (gap.count < kFewestGaps || !is_narrower(in_tenths(gap), in_tenths(font.word_gap))) return;
  constexpr int kByLines = 2;
  // The spread within lines replaces the line's own once enough lines told it: 400 page gaps ask
  // for a line_spread_count of at least 22. The limit is at least 1, so the division below never
  // meets a zero.
  if (spacing_spread_mode == kByLines && font.word_gap.count / 20 + 1 < font.line_spread_count) {
    gap.spread = static_cast<float>(std::sqrt(font.line_spread_sum / font.line_spread_count));
  }
  note_narrow_word_gap(line, font, gap);
}

void compare_split(TEXT_LINE& line, FONT_RECORD& font) {
  const SPLIT_SAMPLE* split = split_find_best(font.split_samples);
  if (!split) return;
  const int count = static_cast<int>(split->lower.count() + split->upper.count());
  const SampleSummary wide{static_cast<float>(split->upper.mean()), static_cast<float>(split->upper.sd()),
                           static_cast<int32_t>(split->upper.count())};
  // The score is held against the t limit for count - 2 degrees of freedom: three gaps leave 1 and
  // need more than 63.657. The wide group must also clear the page's letter gaps by two spreads,
  // or it may be letter gaps itself.
  if (count < kFewestGaps || split->score <= student_t99(std::clamp(count - 2, 1, 25)) ||
      !is_narrower(wide, font.word_gap) || wide.mean <= font.letter_gap.mean + 2 * font.letter_gap.spread) {
    return;
  }
  const FONT_LINE_GAP* noted = find_gap(line, font);
  if (!noted || wide.mean > noted->letter_gap.mean + 2 * noted->letter_gap.spread) {
    note_narrow_word_gap(line, font, wide);
  }
}

}  // namespace

void accumulate_line_word_gap_spread(TEXT_LINE&) {
  for_fonts([](FONT_RECORD& font) {
    HISTOGRAM& gaps = font.same_font_word_gaps;
    const SampleSummary gap =
        gaps.total_count() >= kFewestGaps ? font_hist_stats_or_default(font, gaps) : SampleSummary{};
    if (gap.count >= kFewestGaps) {
      // Pools variances by degrees of freedom: 5 gaps of spread 2 add 4 and 16, 3 gaps of spread 1
      // add 2 and 2, which makes a common spread of sqrt(18 / 6), about 1.73.
      font.line_spread_count += gap.count - 1;
      font.line_spread_sum += static_cast<double>(gap.spread) * gap.spread * (gap.count - 1);
    }
    gaps.clear();
  });
}

void note_line_letter_gap_shift(TEXT_LINE& line) {
  for_fonts([&line](FONT_RECORD& font) {
    if (font.letter_gaps.total_count() == 0) return;
    const SampleSummary& page = font.letter_gap;
    const SampleSummary own = font_hist_stats(font);
    // Gaps like those between words are spaces that were missed. In running text so are those that come near.
    const double nearly_word_gap = (page.mean + font.word_gap.mean) / 2;
    const bool has_missed_spaces = own.mean + own.spread >= font.word_gap.mean ||
                                   (own.mean > nearly_word_gap && font.letter_gaps.total_count() >= kFewestOfText);
    if (own.count >= kFewestGaps && !has_missed_spaces &&
        t_test_two_means(own, page, kLeastLetterGapSpread) == Sameness::different) {
      SampleSummary word_gap = font.word_gap;
      // The word gap moves along with the letters: if the page has 2 and 8 and this line's letters
      // 3, its word gap is taken as 9.
      word_gap.mean += own.mean - page.mean;
      line.font_gaps.push_back({font.font_index, word_gap, {own.mean, page.spread, own.count}});
    }
    font.letter_gaps.clear();
  });
}

void note_line_word_gap_shift(TEXT_LINE& line) {
  constexpr int kBySplit = 2;
  for_fonts([&line](FONT_RECORD& font) {
    if (font.word_gaps.total_count() > 0 && fontmgr_word_gap_mode < kBySplit) compare_word_gaps(line, font);
    // Cleared in both modes, as are the split samples below, so that nothing leaks into the next
    // line.
    font.word_gaps.clear();
    if (fontmgr_word_gap_mode >= kBySplit) compare_split(line, font);
    delete_split_list(font.split_samples);
  });
}

}  // namespace tevk
