#pragma once
// Which way an outline runs just before and just behind a chop.
#include "engine/chop/vector/outline_vertices.h"

namespace tevk {

/// How many steps beside a chop are looked at. `height` is that of small letters.
int tangent_margin(int height);
/// Sets the chop's two vectors.
void chop_tangents(CHOP& chop, const OutlineVertices& vertices, int height);
void outline_tangents(const DLIST<CHOP>& chops, const NestedVertices& outlines, int height);

}  // namespace tevk
