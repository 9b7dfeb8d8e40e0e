#include "engine/zones/zone_coordinates.h"

namespace tevk {

void set_tablezone_colors(CPage&, const DLIST<POLY_BASE>&, const Palette&) {}

}  // namespace tevk
