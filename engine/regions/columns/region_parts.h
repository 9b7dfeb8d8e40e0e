#pragma once
// Steps in which the groups of a text region are dealt out to several.
#include <memory>

namespace tevk {

class POLY_REGN;

/// The text goes back to the region's own groups.
void dissolve_lines(POLY_REGN& region);
/// A region without groups that has all else of the other.
std::unique_ptr<POLY_REGN> make_part(const POLY_REGN& region);
void fit_region_to_groups(POLY_REGN& region);

}  // namespace tevk
