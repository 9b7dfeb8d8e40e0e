#pragma once
// Outlines that follow the left and right edges of a region's text lines.
#include <vector>

namespace tevk {

class POLY_REGN;

/// Sets the region's outline. Where its right side would cross its left one the region is cut; the regions that were
/// split off stand beside it in the tree, have outlines too, and are for the caller's list.
std::vector<POLY_REGN*> polygon_from_lines(POLY_REGN& region, double skew);
/// A plainer outline, for regions whose lines don't cross.
void staircase_from_lines(POLY_REGN& region);
/// Cuts a region so that no outline steps in or out between its top and bottom, as far as its lines allow. Answers the
/// region and those split off, from top to bottom.
std::vector<POLY_REGN*> split_at_inner_edges(POLY_REGN& region, double skew);

}  // namespace tevk
