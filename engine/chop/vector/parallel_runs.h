#pragma once
// Along a level stroke that joins two characters, pairing finds one short cut beside the other.
#include "engine/chop/vector/cut_cost.h"
#include "engine/chop/vector/outline_vertices.h"

namespace tevk {

class CHAR_GROUP;

/// Leaves one or two of the parallel cuts along each stroke, where the rows of the group's line ask for them, and makes
/// new ones where there is none. Marks the others as rejected.
void thin_parallel_runs(const OutlineVertices& vertices, const CHAR_GROUP& group, const CutFrame& frame);

}  // namespace tevk
