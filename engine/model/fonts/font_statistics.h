#pragma once
// How the statistics of a font are gathered from its words, and what follows from them.
#include <cstdint>

#include "engine/model/fonts/font_record.h"

namespace tevk {

/// Heights in pixels that letters are compared with until the font has its own.
struct ReferenceHeights {
  int x_height = 0;
  int cap_height = 0;
  int depth = 0;
};
/// `outline_share` tells how much of the outline's length counts as ink.
void font_add_word_stats(FONT_RECORD& font, const WORD_ARC& word, const ReferenceHeights& references, CLASSIND& classes,
                         float outline_share, const POLY_REGN& region);
void font_add_class_widths(FONT_RECORD& font, const WORD_ARC& word, CLASSIND& classes, const POLY_REGN& region);
void fonttab_finish_class_stats(FONT_TABLE& table);
/// Marks a step of the font search in the log.
void log_font_stage();

// Gaps. The ranges of the histograms must be set before they are filled.
void font_set_hist_ranges(FONT_RECORD& font);
/// Letter gaps and digit distances; sets the ranges of the other histograms.
void font_summarise_hist0(FONT_RECORD& font);
/// Digit gaps and distances of wide digits.
void font_summarise_hist45(FONT_RECORD& font);
/// Word gaps.
void font_summarise_hist1(FONT_RECORD& font);
SampleSummary font_hist_stats(const FONT_RECORD& font);
SampleSummary font_hist_stats_or_default(const FONT_RECORD& font, const HISTOGRAM& word_gaps);
/// The font's summaries, or estimates from a related font when it has measured fewer gaps of a kind than that.
SampleSummary fonttab_hist1_estimate(const FONT_TABLE& table, int id, int fewest_gaps = 1);
SampleSummary fonttab_hist0_estimate(const FONT_TABLE& table, int id);

// Heights
void font_fix_height_ratio(FONT_RECORD& font);
void fix_font_height_ratios(const DLIST<FONT_RECORD>& fonts);
bool font_heights_compatible(const FONT_RECORD& a, const FONT_RECORD& b);
struct FontSizes {
  int x_height = 0;
  int cap_height = 0;
  int depth = 0;
  bool x_height_estimated = false;
  bool cap_height_estimated = false;
};
FontSizes font_get_sizes(const FONT_RECORD& font);

// Weight and slant
/// Mean ink width for the size: strokes of bold fonts give more.
float font_stroke_ratio(const FONT_RECORD& font);
void font_vote_weight(FONT_RECORD& font);
void font_decide_bold(FONT_RECORD& font);
/// Slant of the font's letters, as `group_slant` tells it.
I2COORD font_bold_correction(const FONT_RECORD& font);

// Best split of a sample into two populations
void font_add_split_sample(FONT_RECORD& font, float value);
/// Sorts the list; null when it is empty.
SPLIT_SAMPLE* split_find_best(DLIST<SPLIT_SAMPLE>& samples);
void delete_split_list(DLIST<SPLIT_SAMPLE>& samples);

}  // namespace tevk
