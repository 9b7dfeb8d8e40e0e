#pragma once
// Cuts from a chop straight across the stroke, for strokes whose far side has no turning point.
#include "engine/chop/vector/cut_cost.h"
#include "engine/chop/vector/outline_vertices.h"

namespace tevk {

/// Chops by the side of the stroke on which they lie.
struct SidedChops {
  DLIST<CHOP> lower;
  DLIST<CHOP> upper;
};

/// Leads each chop to the cheapest place across its stroke, on an outline or on a hole in it, at most `window` pixels
/// to the side. Where that is cheaper than the partner that the chop has, it gets a new end there, which goes to
/// `made`.
void project_cross_links(const NestedVertices& outlines, const SidedChops& chops, int window, const CutFrame& frame,
                         DLIST<CHOP>& made);

}  // namespace tevk
