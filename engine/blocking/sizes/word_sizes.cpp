#include "engine/blocking/sizes/word_sizes.h"

namespace tevk {

void reestimate_region_xheights(const ISLIST<POLY_REGN>&, DLIST<TEXT_SIZE>&) {}

}  // namespace tevk
