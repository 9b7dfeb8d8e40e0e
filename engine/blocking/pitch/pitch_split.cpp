#include "engine/blocking/pitch/fixed_pitch.h"

namespace tevk {

void split_regions_for_pitch(const ISLIST<POLY_REGN>&, ISLIST<POLY_REGN>&) {}
void merge_regions_after_pitch(const ISLIST<POLY_REGN>&, ISLIST<POLY_REGN>&) {}

}  // namespace tevk
