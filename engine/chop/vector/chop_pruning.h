#pragma once
// Leaves only the chops of cuts that are worth trying on the outlines, in this order.
#include "engine/model/cuts/chop.h"

namespace tevk {

/// Frees the chops that were rejected or have no partner of their own.
void prune_chops(POLY_STEP& outline);
/// Marks the cuts that leave a character on both sides.
void mark_good_cuts(const POLY_STEP& outline);
/// Frees the chops of all other cuts, on inner outlines too.
void keep_good_cuts(POLY_STEP& outline);

}  // namespace tevk
