#include "engine/blocking/pitch/cell_recutting.h"

namespace tevk {

void eggslice_regions(const ISLIST<POLY_REGN>&, const PIXELS&, CLASSIFIER_SLOT*, LineRefit) {}

}  // namespace tevk
