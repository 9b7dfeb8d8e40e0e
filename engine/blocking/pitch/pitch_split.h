#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Splits regions into runs of lines of one text size, so that each has its own pitch. Each region comes before what
/// was split off it; only the former stand in the tree.
void split_regions_for_pitch(const ISLIST<POLY_REGN>& regions, ISLIST<POLY_REGN>& split);
/// Gives the lines back to the regions that they come from, and frees the others.
void merge_regions_after_pitch(const ISLIST<POLY_REGN>& regions, ISLIST<POLY_REGN>& split);

}  // namespace tevk
