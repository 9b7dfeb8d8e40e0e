#pragma once
// Joins two text regions, or cuts one in two.
namespace tevk {

class POLY_REGN;
class TEXT_LINE;
struct BlockingPage;

/// Joins a region to the survivor, measures the survivor anew, and frees the other.
void merge_regions(BlockingPage& page, POLY_REGN& survivor, POLY_REGN* region);

/// Lines of a region, both inclusive.
struct LineStretch {
  const TEXT_LINE* first;
  const TEXT_LINE* last;
};
/// Cuts a region at the widest gap between the lines of a stretch. What lies above becomes a region of its own before
/// it in the tree, which the caller puts into his list. Null when the stretch starts at the region's last line, or the
/// region has no parent.
POLY_REGN* split_region_at_widest_gap(POLY_REGN& region, const LineStretch& stretch, double skew);

}  // namespace tevk
