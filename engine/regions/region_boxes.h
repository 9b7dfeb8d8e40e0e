#pragma once
// Boxes and side limits of the text lines, which trimming and the outlines of the regions start from.
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
class POLY_REGN;
struct BlockingPage;

/// Boxes all regions of the lists. Text regions without a usable line are taken out, and so are other regions without
/// content.
void boxup_regions(const BlockingPage& page, ISLIST<POLY_REGN>& text_regions,
                   ISLIST<POLY_REGN>* other_regions = nullptr);
/// Boxes one text region; false when it has no usable line left.
bool box_region_lines(POLY_REGN& region, const ISLIST<POLY_REGN>& text_regions);
/// Gives a region a single line over its content.
void region_single_line(POLY_REGN& region);

/// Numbers the regions anew in the order of their numbers, equal ones by their place. The list stays as it is.
void sort_regions_by_order(const ISLIST<POLY_REGN>& regions);

/// Takes a region with all regions in it out of the page's lists and out of the tree, and frees them.
void destroy_region(BlockingPage& page, POLY_REGN* region);

}  // namespace tevk
