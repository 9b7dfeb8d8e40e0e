#pragma once
// How far the outline beside a cut reaches over it: characters that interlock can't be parted there.
#include <span>

#include "engine/chop/vector/chop_arcs.h"
#include "engine/chop/vector/outline_vertices.h"

namespace tevk {

/// How many pixels the outline reaches over the cut from a chop to the end of its chain.
int chain_overlap(const CHOP& chop, const CHOP& chain_end, const ChopArcs& arcs);
/// The same on both sides together, for a chain that isn't linked yet.
int chain_array_overlap(std::span<CHOP* const> chain, const ChopArcs& arcs);

/// Tells the chops of an outline, which must lie in order of their steps, what it covers up to the next one.
void set_chop_columns(const OutlineVertices& vertices);
/// Measures the overlap of the cuts of an outline's own chops.
void set_chop_overlaps(POLY_STEP& outline);

}  // namespace tevk
