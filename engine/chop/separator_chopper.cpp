#include "engine/chop/separator_chopper.h"

namespace tevk {

void merge_interval_extent(IntervalClusters&, int, int) {}
std::optional<ChopperCut> sepchop_find_cut(const ChopperInput&) { return {}; }
CHAR_GROUP* sepchop_split(ChopperCut&, DLIST_ITERATOR<CHAR_GROUP>&, POLY_REGN&) { return nullptr; }
bool has_separator_cut(CHAR_RESULT&, const DLIST<CHAR_GROUP>&) { return false; }

}  // namespace tevk
