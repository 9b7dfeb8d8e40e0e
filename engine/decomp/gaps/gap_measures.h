#pragma once
#include "engine/decomp/gaps/gap_search.h"

namespace tevk {

/// Width that a gap needs beside text of that size. One between columns needs the less, the more lines it passes.
double least_gap_width(ClumpKind kind, double text_size, double line_count);
/// Tells a gap the ink inside it and the size and density of the text beside it, and widens it towards that text.
void measure_gap(const GapField& field, const I2BOX& box, CLUMP& gap);
/// How strongly a gap separates; 0: it doesn't.
int score_gap(const GapField& field, const I2BOX& box, const CLUMP& gap);

}  // namespace tevk
