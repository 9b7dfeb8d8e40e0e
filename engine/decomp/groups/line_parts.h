#pragma once
namespace tevk {

class CPage;
class POLY_REGN;

/// Marks the groups of a region that are pieces of the page's rule lines rather than characters.
void mark_line_part_clumps(POLY_REGN& region, const CPage& page);

}  // namespace tevk
