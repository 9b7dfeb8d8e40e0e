#pragma once
// Outlines that follow the left and right edges of a region's text lines.
#include <vector>

namespace tevk {

class POLY_REGN;

/// Sets the region's outline. Where it would run into itself the region is cut; the regions that were split off stand
/// beside it in the tree, have outlines too, and are for the caller's list.
std::vector<POLY_REGN*> polygon_from_lines(POLY_REGN& region, double skew);
/// A plainer outline, for regions whose lines don't cross.
void staircase_from_lines(POLY_REGN& region);
/// Cuts a region into pieces without inner horizontal edges and appends the new ones; false for a rectangle.
bool split_at_inner_edges(POLY_REGN& region, double skew, std::vector<POLY_REGN*>& pieces);

}  // namespace tevk
