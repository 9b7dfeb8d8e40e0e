#pragma once
// What boxes and tables are, now that it is known what stands in them.
#include "host/base/list.h"

namespace tevk {

class CPage;
class POLY_BASE;

/// Takes tables apart that were found by their rules: the cells become boxes, or a graphic when there are few.
void retype_cells(DLIST<POLY_BASE>& tree, const CPage& page);
/// Makes graphics and pictures of boxes that hold hardly any text.
void retype_boxes_by_content(DLIST<POLY_BASE>& tree, const CPage& page);
/// The same of boxes with a side longer than so many pixels whose border runs through text.
void box_crossing_text_to_graphic(DLIST<POLY_BASE>& nodes, const CPage& page, int size);
/// Makes a graphic of small boxes that stand in a stack or a row.
void group_small_boxes(DLIST<POLY_BASE>& tree, const CPage& page);

/// Drops the zones of text, which are made anew from the regions, and adds those that the user left to others.
void thin_out_zones(CPage& page);

}  // namespace tevk
