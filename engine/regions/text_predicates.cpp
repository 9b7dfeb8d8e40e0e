/*
 * Answers false for whatever region, without looking at its text.
 */
#include "engine/regions/region_stages.h"

namespace tevk {

bool region_mostly_alnum(const POLY_REGN&, int, bool) { return false; }

}  // namespace tevk
