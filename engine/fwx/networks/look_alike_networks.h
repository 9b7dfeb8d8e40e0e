#pragma once
// Networks that were taught nothing but to tell certain look-alikes apart. A shape file needn't have them.
#include "engine/fwx/fwx_types.h"

namespace tevk {

/// Tells the members of a group of classes apart.
void fwx_settle_groups(FWX_CELL& cell);
/// Has a second look at a digit that isn't sure.
void fwx_settle_digits(FWX_CELL& cell);

}  // namespace tevk
