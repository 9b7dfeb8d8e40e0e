#pragma once
// The places where cuts between touching characters may begin or end: where an outline turns back up or down, and where
// a long level stretch leads to an upright stroke.
#include "engine/chop/vector/outline_vertices.h"

namespace tevk {

/// Adds the chops of an outline and of the holes in it. Level stretches of more than `long_run` steps make shoulders.
void find_turning_chops(const NestedVertices& outlines, int long_run, DLIST<CHOP>& chops);

}  // namespace tevk
