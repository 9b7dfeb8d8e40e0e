#pragma once
// Regions leave the tree, the page's lists and other regions' references in one step.
#include <span>

#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
class POLY_REGN;
struct BlockingPage;

/// The nodes that a region stands among.
DLIST<POLY_BASE>& siblings_of(BlockingPage& page, const POLY_REGN& region);
/// Whether the node is the holder, or stands anywhere below it.
bool lies_in(const POLY_BASE& node, const POLY_BASE& holder);
/// Gives a region another parent.
void move_region(BlockingPage& page, POLY_REGN& region, POLY_BASE* parent);
/// The same for nodes that have a parent.
void move_nodes(std::span<POLY_BASE* const> nodes, POLY_BASE& parent);

/// Frees a region with everything in it.
void destroy_region(BlockingPage& page, POLY_REGN* region);
/// Frees a region; the nodes in it take its place in the tree.
void dissolve_region(BlockingPage& page, POLY_REGN* region);
/// After blocking: frees a region without text, which stands in no list any more; regions in it take its place.
void remove_empty_region(POLY_REGN* region, DLIST<POLY_BASE>& tree);

/// Marks a region that has so many nodes below it that its outline must stand for them.
void mark_if_crowded(POLY_REGN& region);

}  // namespace tevk
