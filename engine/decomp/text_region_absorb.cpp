#include "engine/decomp/text_region_absorb.h"

namespace tevk {

void absorb_small_text_regions(DLIST<POLY_BASE>&, POLY_REGN&, int) {}

}  // namespace tevk
