#pragma once
// Marks on the results and choices of the words that were taken, so that later steps tell them from the alternatives.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Marks the results and choices of the chosen words, and those of the spaces behind them.
void mark_chosen_choices(const ISLIST<POLY_REGN>& regions);
void clear_choice_marks(const ISLIST<POLY_REGN>& regions);

/// Remembers which results are on the path before words are recognised; never taken back.
void mark_chosen_cells(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
