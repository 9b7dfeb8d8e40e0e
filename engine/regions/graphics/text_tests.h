#pragma once
// Tells real text from labels, specks and charts that a graphic should have.
#include "engine/regions/region_content.h"

namespace tevk {

class POLY_REGN;
struct BlockingPage;

/// By the looks of its lines and members.
bool region_not_text_like(const POLY_REGN& region);
/// Whether children of the container stand on both sides of the region and above or below it.
bool region_enclosed_by_children(const POLY_REGN& container, const POLY_REGN& region);

bool text_region_absorbable(const POLY_REGN& graphic, const POLY_REGN& text, const BlockingPage& page);
/// The same for a region of any type.
bool graphic_may_absorb(const POLY_REGN& graphic, const POLY_REGN& region, const BlockingPage& page);
/// The same for all text beside the graphic in the tree that crosses a column in these rows.
bool column_text_absorbable(const POLY_REGN& graphic, int x, ColumnRun rows, const BlockingPage& page);

}  // namespace tevk
