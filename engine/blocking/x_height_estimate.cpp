/*
 * Both functions leave the regions and the sizes unchanged.
 */
#include "engine/blocking/x_heights.h"

namespace tevk {

void make_xheights(const ISLIST<POLY_REGN>&, DLIST<TEXT_SIZE>&) {}
void settle_region_xheights(const ISLIST<POLY_REGN>&, DLIST<TEXT_SIZE>&) {}

}  // namespace tevk
