#pragma once
// Boxes and side limits of the text lines, which trimming and the outlines of the regions start from.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
struct BlockingPage;

/// Boxes all regions of the page. Text regions without a usable line are taken out, and so are other regions without
/// content.
void boxup_regions(BlockingPage& page);
/// The same for the text regions alone.
void boxup_text_regions(BlockingPage& page);
/// The same for some of them.
void boxup_text_regions(BlockingPage& page, ISLIST<POLY_REGN>& regions);

/// Boxes one text region; false when it has no usable line left.
bool box_region_lines(POLY_REGN& region, const ISLIST<POLY_REGN>& text_regions);
/// Gives a region a single line over its content.
void region_single_line(POLY_REGN& region);

}  // namespace tevk
