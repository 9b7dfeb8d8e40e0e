#pragma once
#include <vector>

#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;

/// Marks what is drawn of level and upright lines or bars, but is neither table nor frame: circuits, floor plans, bar
/// charts, bar codes. No rule lines are cut from it, and none of it is text.
void mark_drawings(DLIST<POLY_BASE>& tree, const PIXELS& image);
/// Whether a marked one lies directly below the node.
bool holds_drawing(const POLY_BASE& node);

/// Between neighbouring bars of the charts and codes among the nodes, as high as the lower of the two.
std::vector<I2BOX> gaps_between_bars(const DLIST<POLY_BASE>& nodes, const PIXELS& image);

}  // namespace tevk
