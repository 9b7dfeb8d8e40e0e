#pragma once
// Decides for one gap at a time, by the gaps of the fonts, whether it is a space. Each answers whether it made a real
// one.
#include "engine/recog/spacing/path_cells.h"
#include "engine/recog/spacing/space_edits.h"

namespace tevk {

/// Between two neighbours, whether there is a space by now or not. `digit_width` is that of figures set to one width, 0
/// for none; `outer_gap` a letter gap that was measured close by, 0 for none.
bool test_space(const PathCell& left, const PathCell& right, float digit_width, SPACE_EDITS& edits,
                float outer_gap = 0);

/// Between two parts of a compound. `before` and `behind` are the cells around them, null beside spaces.
bool test_bar_split(const PathCell* before, const PathCell& left, const PathCell& right, const PathCell* behind,
                    SPACE_EDITS& edits);

/// Lets the space beside a leader read as none where the gap is narrow.
void test_leader_space(const PathCell& left, const PathCell& right, const POLY_REGN& region);

}  // namespace tevk
