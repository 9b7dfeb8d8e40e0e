#include "engine/decomp/box_types.h"

namespace tevk {

void type_boxes(const DecompositionRun&, POLY_REGN&, bool) {}

}  // namespace tevk
