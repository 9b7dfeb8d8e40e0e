#pragma once
// Joins two text regions, or cuts one in two.
namespace tevk {

class POLY_REGN;
class TEXT_LINE;
struct BlockingPage;

/// Joins a region to the survivor, measures the survivor anew, and frees the other.
void merge_regions(BlockingPage& page, POLY_REGN& survivor, POLY_REGN* region);

/// Cuts a region at the widest gap between its lines from `first` to `last`. The lines above the cut become a region of
/// their own beside it in the tree, which the caller puts into his list. Null when `first` is the region's last line.
POLY_REGN* split_region_at_widest_gap(POLY_REGN& region, TEXT_LINE& first, const TEXT_LINE& last, double skew);

}  // namespace tevk
