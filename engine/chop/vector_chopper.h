#pragma once
// Finds cuts across the strokes that join characters, on their outlines alone. What it finds stays on the outlines as
// chops.
#include "engine/chop/chopper.h"

namespace tevk {

class CLASSIFIER_SLOT;
class TEXT_LINE;

/// Places the chops of a group.
void vectchop_group(CHAR_GROUP& group);

/// Cuts a wide group wherever its chops ask for it, and lets the classifier, if any, look at the pieces. The iterator
/// stands on the group and afterwards on its last piece.
void vectchop_split_group(DLIST_ITERATOR<CHAR_GROUP>& place, TEXT_LINE& line, CLASSIFIER_SLOT* slot, POLY_REGN& region);

/// The best cut among the chops of the cell, which takes them off their outlines.
std::optional<ChopperCut> vecchop_find_cut(const ChopperInput& input);
CHAR_GROUP* vecchop_split(ChopperCut& cut, DLIST_ITERATOR<CHAR_GROUP>& place, POLY_REGN& region);

}  // namespace tevk
