#pragma once
#include "engine/model/outlines/outline_node.h"

namespace tevk {

class PIXELS;

/// Shows a page's outlines in a debug window, coloured by how smoothly they turn.
void show_debug_clumps(const DLIST<POLY_BASE>& nodes, const PIXELS& image);

}  // namespace tevk
