#pragma once
#include <cstdint>

#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;

/// Marks the outlines that stand as clumps: each of them will be a character group. What lies inside them isn't looked
/// at. `parent` is the node that holds the list, null for the tree's top.
void find_clumps_in_outline_tree(POLY_BASE* parent, DLIST<POLY_BASE>& nodes, const PIXELS& image, uint32_t options);

/// Marks outlines whose thin or ragged ink outweighs the solid ink in their holes, as text does. Answers that balance.
int mark_text_outlines(POLY_BASE& node);

}  // namespace tevk
