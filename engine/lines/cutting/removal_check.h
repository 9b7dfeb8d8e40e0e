#pragma once
#include "engine/lines/cutting/rule_cutting.h"

namespace tevk {

/// Whether an outline fell apart when rules were cut from it: pieces lie outside it or over each other, or outlines got
/// lost. `counts_steps`: compare also how long the outlines are in all.
bool check_line_removal_failure(const POLY_STEP& outline, const CutOutlines& cut, const DLIST<POLY_BASE>& rules,
                                bool counts_steps);

/// Whether most of an outline's ink is in solid blocks: its rules are then the axes and frames of a drawing, which
/// stays whole.
bool is_drawing(const POLY_STEP& outline, const CutOutlines& cut, const DLIST<POLY_BASE>& rules, int resolution);

}  // namespace tevk
