/*
 * Finds no cuts: groups stay as they are, and callers get an empty result or null.
 */
#include "engine/chop/vector_chopper.h"

namespace tevk {

void vectchop_group(CHAR_GROUP&) {}
std::optional<ChopperCut> vecchop_find_cut(const ChopperInput&) { return {}; }
CHAR_GROUP* vecchop_split(ChopperCut&, DLIST_ITERATOR<CHAR_GROUP>&, POLY_REGN&) { return nullptr; }

}  // namespace tevk
