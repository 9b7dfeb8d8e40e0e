/*
 * Constant answers for the measures of outlines: each function ignores its arguments, and the two
 * that mark change nothing.
 */
#include "engine/decomp/outline_measures.h"

#include <limits>

namespace tevk {

int outline_tree_depth(POLY_BASE&) { return 0; }
void mark_line_outline_tree(DLIST<POLY_BASE>&, bool) {}
void mark_line_outlines(CHAR_GROUP&, bool) {}
int child_outline_count(const CHAR_GROUP&) { return 0; }
double outline_node_compactness(const POLY_BASE&) { return 0; }
double outline_node_compactness_at(const POLY_BASE&, int) { return 0; }
double outline_metric_base(const CHAR_GROUP&) { return 0; }
double outline_stroke_ratio(const POLY_BASE&) { return 0; }
// The largest finite double instead of 0, so a caller that asks for at most some width finds none.
double stroke_width_in_box(const POLY_BASE&, const I2BOX&) { return std::numeric_limits<double>::max(); }
int outline_distance_peak(const POLY_STEP&, std::vector<uint8_t>&) { return 0; }

}  // namespace tevk
