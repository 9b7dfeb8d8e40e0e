/*
 * Does no work and keeps no state, so calls change nothing.
 */
#include "engine/fwx/shape_models.h"

namespace tevk {

void fwx_prepare_derived_models() {}

}  // namespace tevk
