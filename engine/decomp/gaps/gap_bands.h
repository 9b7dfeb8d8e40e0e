#pragma once
#include "engine/decomp/gaps/gap_search.h"

namespace tevk {

/// Appends the gaps of a band between two columns: one all along it, or one for each long stretch free of text.
void cut_band(const GapSearch& search, GapBand band, CellSpan columns, int min_length, DLIST<CLUMP>& gaps);
/// Adds rows at either side while they hold little ink, and all of them together no more than `budget`.
GapBand grow_band(const GapSearch& search, GapBand band, CellSpan columns, int budget);
/// The rows that a gap really takes. By its thickness it reaches as far to one side as the text lies away on the other.
GapBand white_band(const GapField& field, const CLUMP& gap);

}  // namespace tevk
