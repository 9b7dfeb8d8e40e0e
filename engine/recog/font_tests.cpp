/*
 * Answers each question about words and fonts with a constant and reads none of its arguments. The
 * conflict and match tests say no, the comparisons of fonts or samples stay undecided, and the
 * scores are 0.
 */
#include "engine/recog/font_tests.h"

namespace tevk {

bool font_height_conflict(const WORD_GRAPH_NODE&, const FONT_RECORD&, const WordMetrics&, POLY_REGN&) { return false; }
bool font_italic_conflict(const WORD_GRAPH_NODE&, const FONT_RECORD&) { return false; }
bool font_style_vote_conflict(const WORD_ARC&, const FONT_RECORD&, const POLY_REGN&) { return false; }
bool word_style_matches_font(const WORD_ARC&, const FONT_RECORD&, const POLY_REGN&) { return false; }
int word_font_mismatch(const WORD_GRAPH_NODE&, const FONT_RECORD&, float, const POLY_REGN&) { return 0; }
// By the header's contract 0 means that no page font suits the word, so a caller has to cope with
// that.
int find_page_font_for_word(const FontQuery&, POLY_REGN&) { return 0; }
bool fonts_heights_agree(const FONT_RECORD&, const FONT_RECORD&) { return false; }
Sameness fonts_stroke_compare(const FONT_RECORD&, const FONT_RECORD&, bool) { return Sameness::undecided; }
int font_class_distance(const FONT_RECORD&, const FONT_RECORD&, bool) { return 0; }
Sameness t_test_two_means(const SampleSummary&, const SampleSummary&, float) { return Sameness::undecided; }
int t_test_value_in_sample(const SampleSummary&, float, float) { return 0; }

}  // namespace tevk
