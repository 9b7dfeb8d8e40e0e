/*
 * Changes nothing: clean_maps returns at once, whatever it is given.
 */
#include "engine/decomp/clean_maps.h"

namespace tevk {

void clean_maps(const DecompositionRun&, DLIST<CHAR_GROUP>&, const RegionMaps&) {}

}  // namespace tevk
