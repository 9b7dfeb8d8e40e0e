#pragma once
#include "engine/decomp/gaps/gap_search.h"

namespace tevk {

NewCrossings search_crossing_at_end(const GapField& field, const GapField& other, const CLUMP& gap, GapEnd end);
/// Splits gaps where they cross; whether there was one to split.
bool split_gaps_at_crossings(GapField& rows, GapField& columns);

}  // namespace tevk
