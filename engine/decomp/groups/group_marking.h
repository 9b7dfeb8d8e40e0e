#pragma once
#include <cstdint>

#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;

/// An option of its own beside those of the page: ragged outlines with much in them may be clumps too.
constexpr uint32_t kRaggedClumps = 0x40000;

/// Marks the outlines that stand as clumps: each of them will be a character group. What lies inside them isn't looked
/// at. `parent` is the node that holds the list, null for the tree's top. The tree's depths must be up to date.
void find_clumps_in_outline_tree(POLY_BASE* parent, DLIST<POLY_BASE>& nodes, const PIXELS& image, uint32_t options);

}  // namespace tevk
