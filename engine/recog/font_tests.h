#pragma once
// Whether a word belongs to a font, and whether two fonts are one.
#include "engine/model/fonts/font_record.h"

namespace tevk {

class WORD_GRAPH_NODE;

/// Heights over the base line and depth below it, in pixels. An estimated one is confirmed by no letter of the word.
struct WordMetrics {
  int x_height = 0;
  int cap_height = 0;
  float depth = 0;
  bool x_height_estimated = false;
  bool cap_height_estimated = false;
  bool depth_estimated = false;
  int misfit = 0;  // 0 when every letter fits them
};
WordMetrics fit_word_metrics(const WORD_GRAPH_NODE& word, POLY_REGN& region);

// Signs against a font.
bool font_height_conflict(const WORD_GRAPH_NODE& word, const FONT_RECORD& font, const WordMetrics& metrics,
                          POLY_REGN& region);
bool font_italic_conflict(const WORD_GRAPH_NODE& word, const FONT_RECORD& font);
bool font_style_vote_conflict(const WORD_ARC& word, const FONT_RECORD& font, const POLY_REGN& region);
/// All letters have serifs, or none, as the font's do.
bool word_style_matches_font(const WORD_ARC& word, const FONT_RECORD& font, const POLY_REGN& region);
/// 2 or more: the word's letters are too dark or too light for the font. `weight_offset` is that of the word's place on
/// the page.
int word_font_mismatch(const WORD_GRAPH_NODE& word, const FONT_RECORD& font, float weight_offset,
                       const POLY_REGN& region);

struct FontQuery {
  const WORD_GRAPH_NODE& word;
  const WordMetrics& metrics;
  float weight_offset = 0;
  int threshold = 0;   // the font must score above it
  int style_hint = 0;  // slant of the words around: 1, -1 or 0 for unknown
};
/// The page font that suits the word best; 0 for none.
int find_page_font_for_word(const FontQuery& query, POLY_REGN& region);

// Two fonts
enum class Sameness { different = -1, undecided = 0, same = 1 };
bool fonts_heights_agree(const FONT_RECORD& a, const FONT_RECORD& b);
Sameness fonts_stroke_compare(const FONT_RECORD& a, const FONT_RECORD& b, bool use_outlines);
/// Characters that look the same in both less those that don't. With `use_outlines`, a difference that uneven print
/// explains doesn't count.
int font_class_distance(const FONT_RECORD& a, const FONT_RECORD& b, bool use_outlines);

// Student's t tests. A spread below the least one counts as that.
Sameness t_test_two_means(const SampleSummary& a, const SampleSummary& b, float least_spread);
/// From 2, surely of the sample, to -2, surely not.
int t_test_value_in_sample(const SampleSummary& sample, float value, float least_spread);

}  // namespace tevk
