#include "engine/blocking/orientation.h"

namespace tevk {

bool auto_orient(BlockingPage&) { return false; }
void screen_narrow_components(const ISLIST<POLY_REGN>&, bool) {}
void region_component_census(const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
