#pragma once
// Rule lines among the outlines of the page's ink, which its colours don't show where they are thin.
#include "engine/model/outlines/outline_node.h"

namespace tevk {

class CPage;

/// The outlines of the page's bilevel image, below a region for all of it.
OwnedNodes trace_ink(const CPage& page);
/// Moves long thin outlines to the regions that they stand in, as rule lines. Those that are known already go.
void take_rules(POLY_BASE& ink, DLIST<POLY_BASE>& tree);

/// Takes lines below text for underlines.
void mark_underlines(DLIST<POLY_BASE>& tree, const CPage& page);
/// Drops lines that are part of a drawing, unless text stands on them there.
void drop_rules_in_graphics(DLIST<POLY_BASE>& tree);

}  // namespace tevk
