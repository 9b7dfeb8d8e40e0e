/*
 * Yes-or-no questions about regions, each answered with false whatever the arguments; neither the
 * regions nor the page are read, and nothing is changed.
 */
#include "engine/regions/text_tests.h"
#include "engine/regions/region_stages.h"

namespace tevk {

bool region_mostly_alnum(const POLY_REGN&, int, bool) { return false; }
bool region_not_text_like(const POLY_REGN&) { return false; }
bool region_enclosed_by_children(const POLY_REGN&, const POLY_REGN&) { return false; }
bool text_region_absorbable(const POLY_REGN&, const POLY_REGN&, const BlockingPage&) { return false; }
bool graphic_may_absorb(const POLY_REGN&, const POLY_REGN&, const BlockingPage&) { return false; }

}  // namespace tevk
