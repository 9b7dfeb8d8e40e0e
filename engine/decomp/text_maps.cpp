#include "engine/decomp/text_maps.h"

namespace tevk {

void compute_text_maps(const DecompositionRun&, POLY_REGN&, DLIST<CHAR_GROUP>&) {}

}  // namespace tevk
