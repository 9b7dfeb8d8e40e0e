/*
 * Does nothing: the state and the tree stay as they came.
 */
#include "engine/pdf/tagged_zones.h"

namespace tevk {

void survey_tagged_zones(TAGZONE_STATE&, DLIST<POLY_BASE>&) {}

}  // namespace tevk
