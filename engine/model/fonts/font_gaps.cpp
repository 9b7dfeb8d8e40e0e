// Gaps between the letters and words of a font: from histograms to the ranges that spacing decides by.
#include <algorithm>
#include <cmath>

#include "engine/model/fonts/font_statistics.h"
#include "engine/params/recog.h"

namespace tevk {
namespace {

// A font's letter gaps lie within its reference size divided by this.
DOUBLE_THRESHOLD letter_gap_divisor{2.5};
// How far samples lie from their median, as a share of it.
DOUBLE_THRESHOLD digit_distance_share{0.109375};
DOUBLE_THRESHOLD word_gap_share{0.25};
// Where word gaps begin and end, in reference sizes over the letter gap.
DOUBLE_THRESHOLD word_gap_from{0.25};
DOUBLE_THRESHOLD word_gap_to{1.25};
DOUBLE_THRESHOLD word_gap_in_letter_gaps{3.0};
// Word gaps of an upright font, for one that leans.
DOUBLE_THRESHOLD leaning_gap_factor{0.75};

constexpr float kLeastLetterGapSpread = 0.5;  // pixels
constexpr float kLeastWordGapSpread = 1.0;

// The count is that of the samples inside the window, so it can be 0 although the histogram has
// samples.
SampleSummary summary_within(const HISTOGRAM& samples, double centre, double reach) {
  const double from = centre - reach, to = centre + reach;
  return {static_cast<float>(samples.range_mean(from, to)), static_cast<float>(samples.range_sd(from, to)),
          samples.range_count(from, to)};
}
SampleSummary summary_of_all(const HISTOGRAM& samples) {
  return {static_cast<float>(samples.mean()), static_cast<float>(samples.sd()), samples.total_count()};
}

/// The median, or a quartile where a long tail draws the mean away from it.
double centre_of(const HISTOGRAM& samples) {
  const double median = samples.median();
  const double mean = samples.mean();
  // A mean of 6 with a median of 4 takes the lower quartile; a mean of 5 is still near enough for
  // the median.
  if (mean - 1 > median) return samples.fractile(0.25);
  if (median > mean + 1) return samples.fractile(0.75);
  return median;
}

SampleSummary digits_around_median(const HISTOGRAM& samples) {
  const double median = samples.median();
  // The window grows with the median: at 64 it reaches 64 * 0.109375 = 7 to each side, from 57 to
  // 71.
  return summary_within(samples, median, digit_distance_share * median);
}

/// The font's own summary when its gaps were measured, otherwise a related font's, scaled to its size.
SampleSummary estimate(const FONT_TABLE& table, int id, SampleSummary FONT_MEASURES::*gap, int fewest_gaps = 1) {
  const FONT_RECORD* font = fonttab_get(table, id);
  if (!font) return {};
  // The smaller of the two counts decides, whichever gap is asked for, so both gaps come from the
  // same font.
  if (std::min(font->word_gap.count, font->letter_gap.count) >= fewest_gaps) return font->*gap;
  const FONT_RECORD& related = *fonttab_get(table, fonttab_related_font(table, id));
  const double related_x = related.heights[kXHeight].mean;
  // Without a measured x-height in the related font its gaps are taken as they are. With heights
  // of 30 and 20 a gap of 10 becomes 15, or 11.25 when only this font leans; the spread is scaled
  // but not narrowed for leaning.
  const double scale = related_x > 0 ? font->heights[kXHeight].mean / related_x : 1;
  const bool only_font_leans = font->italic_balance > 0 && related.italic_balance <= 0;
  SampleSummary summary = related.*gap;
  summary.mean = static_cast<float>(summary.mean * scale * (only_font_leans ? leaning_gap_factor : 1.0));
  summary.spread = static_cast<float>(summary.spread * scale);
  return summary;
}

}  // namespace

void font_set_hist_ranges(FONT_RECORD& font) {
  const int width = font.largest_letter_width;
  // The range starts below zero to take in letters that overlap: a width of 40 and a largest gap
  // of 20 give -40 to 60.
  font.letter_gaps.set_min_max(-width, width + font.largest_letter_gap);
  font.digit_distances.set_min_max(0, 2 * width);
}

SampleSummary font_hist_stats(const FONT_RECORD& font) {
  const HISTOGRAM& gaps = font.letter_gaps;
  const double reach = font.reference_size / letter_gap_divisor;
  // The mean for a font without samples, equal to the reach: a reference size of 50 gives 20.
  SampleSummary summary{.mean = static_cast<float>(reach)};
  // With one or two samples a centre says little, so all of them are taken without a window.
  if (gaps.total_count() >= 3) {
    summary = summary_within(gaps, centre_of(gaps), reach);
  } else if (gaps.total_count() > 0) {
    summary = summary_of_all(gaps);
  }
  summary.spread = std::max(summary.spread, kLeastLetterGapSpread);
  return summary;
}

SampleSummary font_hist_stats_or_default(const FONT_RECORD& font, const HISTOGRAM& word_gaps) {
  SampleSummary summary;
  if (word_gaps.total_count() >= 3) {
    const double centre = centre_of(word_gaps);
    summary = summary_within(word_gaps, centre, word_gap_share * centre);
  } else if (word_gaps.total_count() > 0) {
    summary = summary_of_all(word_gaps);
  }
  // Covers an empty histogram and also a window that caught no sample. It builds on the letter
  // gap, so font_summarise_hist0 has to run before.
  if (summary.count <= 0) summary.mean = font.letter_gap.mean + font.reference_size;
  summary.spread = std::max(summary.spread, kLeastWordGapSpread);
  return summary;
}

// The first step of the summary: it sets the ranges of the histograms that font_summarise_hist45
// and font_summarise_hist1 evaluate, so those must be filled between this call and theirs.
void font_summarise_hist0(FONT_RECORD& font) {
  font.letter_gap = font_hist_stats(font);
  font.digit_distance = digits_around_median(font.digit_distances);

  const SampleSummary& gap = font.letter_gap;
  const double size = font.reference_size;
  // With a letter gap of 4, a spread of 1 and a size of 40, word gaps run from 4 + 1 + 10 = 15 to
  // 4 + 2 + 50 = 56. Three letter gaps are only 12 here; they take over in widely spaced text,
  // where a gap of 40 gives 120 instead of 92.
  font.word_gap_low = static_cast<float>(gap.mean + gap.spread + word_gap_from * size);
  font.word_gap_high =
      static_cast<float>(std::max(gap.mean + 2 * gap.spread + word_gap_to * size, word_gap_in_letter_gaps * gap.mean));

  const int low = static_cast<int>(font.word_gap_low);
  // The cast cuts off the fraction, so one is added to keep the upper limit inside the range.
  const int high = static_cast<int>(font.word_gap_high) + 1;
  font.word_gaps.set_min_max(low, high);
  font.same_font_word_gaps.set_min_max(low, high);
  font.digit_gaps.set_min_max(0, high);
  font.wide_digit_distances.set_min_max(static_cast<int>(font.digit_distance.mean),
                                        static_cast<int>(2 * font.digit_distance.mean));
}

void font_summarise_hist45(FONT_RECORD& font) {
  font.digit_gap = digits_around_median(font.digit_gaps);
  font.wide_digit_distance = digits_around_median(font.wide_digit_distances);
}

void font_summarise_hist1(FONT_RECORD& font) {
  font.word_gap = font_hist_stats_or_default(font, font.word_gaps);
  // In this mode the spread within lines replaces that of the histogram once it has enough
  // samples: with 100 word gaps it takes more than 100 / 20 + 1 = 6. The mean stays, but the count
  // becomes that of the lines.
  if (spacing_spread_mode == 1 && font.line_spread_count > font.word_gap.count / 20 + 1) {
    font.word_gap.count = font.line_spread_count;
    font.word_gap.spread = static_cast<float>(std::sqrt(font.line_spread_sum / font.line_spread_count));
  }
}

SampleSummary fonttab_hist1_estimate(const FONT_TABLE& table, int id, int fewest_gaps) {
  return estimate(table, id, &FONT_MEASURES::word_gap, fewest_gaps);
}
// Asks for no least number of gaps, so a single word gap and a single letter gap are enough for
// the font's own summary.
SampleSummary fonttab_hist0_estimate(const FONT_TABLE& table, int id) {
  return estimate(table, id, &FONT_MEASURES::letter_gap);
}

}  // namespace tevk
