#pragma once
// Gives chops their partners across the stroke.
#include "engine/chop/vector/cut_cost.h"

namespace tevk {

/// Joins each chop to the cheapest one of the other side that it reaches within the box. Sorts the list by x.
void pair_chops(const I2BOX& box, DLIST<CHOP>& chops, const CutFrame& frame);

/// Drops the cuts that would only take a corner off, with their chops.
void drop_short_pairs(DLIST<CHOP>& chops, int height);

/// Rejects the cuts of an outline, and of those in it, that leave the ink at one of their ends.
void reject_outward_cuts(POLY_STEP& outline);

}  // namespace tevk
