#pragma once
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;

/// Pulls the vertices of a region or vector outline into the box; chain outlines stay as they are.
void clip_outline_to_box(POLY_BASE& node, const I2BOX& box);
/// The same for all nodes of the trees. Below the top nodes the box starts at the page's corner.
void clip_outline_tree(DLIST<POLY_BASE>& nodes, const I2BOX& box);

}  // namespace tevk
