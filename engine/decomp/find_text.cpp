#include "engine/decomp/find_text.h"

namespace tevk {

void find_text(const DecompositionRun&, POLY_REGN&, DLIST<CHAR_GROUP>&, const RegionMaps&) {}

}  // namespace tevk
