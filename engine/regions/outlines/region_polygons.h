#pragma once
// The final outlines of the regions.
namespace tevk {

class POLY_BASE;
class POLY_REGN;
struct BlockingPage;

void build_region_polygons(BlockingPage& page);
/// Cuts graphics out of the text that they stand in; answers how often.
int trim_regions(BlockingPage& page);
/// Lets graphics take in the rule lines along their edges.
void absorb_rule_lines_into_graphics(BlockingPage& page);

/// The column that a region stands in; null for none.
POLY_BASE* find_enclosing_zone(const POLY_REGN& region, const BlockingPage& page);

}  // namespace tevk
