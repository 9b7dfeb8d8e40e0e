#pragma once
// What blocking leaves to the region stages.
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;
class TEXT_LINE;
struct BlockingPage;

/// Splits regions where the text size changes.
void size_split(BlockingPage& page);
/// Joins and splits regions until they are columns, paragraphs and captions.
void tidy_regions(BlockingPage& page);
/// Trims the regions to each other and gives them their final outlines.
void trim_and_polygonize_regions(BlockingPage& page);

/// The line whose members a group lies among; null when it stands in none.
TEXT_LINE* box_fits_line_band(const CHAR_GROUP& group, const DLIST<TEXT_LINE>& lines);
/// Whether most of a region's groups, and at least so many, are letters or digits, judged by what was recognised or by
/// shape.
bool region_mostly_alnum(const POLY_REGN& region, int min_groups, bool by_shape);

}  // namespace tevk
