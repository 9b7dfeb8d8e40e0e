#pragma once
// Finds cuts across the strokes that join characters, on their outlines alone. What it finds stays on the outlines as
// chops.
#include "engine/chop/chopper.h"
#include "engine/chop/vector/cut_cost.h"

namespace tevk {

/// What the cuts of a group are measured by.
CutFrame cut_frame(CHAR_GROUP& group);
/// Places the chops of a group, and counts them for its result.
void vectchop_group(CHAR_GROUP& group);
/// Leaves a group without chops until somebody looks for them, who is to call `place_pending_chops` first. Its result
/// counts those that such a letter usually has.
void vectchop_when_asked(CHAR_GROUP& group);
void place_pending_chops(CHAR_GROUP& group);

/// The best cut among the chops of the cell, which takes them off their outlines.
std::optional<ChopperCut> vecchop_find_cut(const ChopperInput& input);
CHAR_GROUP* vecchop_split(ChopperCut& cut, DLIST_ITERATOR<CHAR_GROUP>& place, POLY_REGN& region);

}  // namespace tevk
