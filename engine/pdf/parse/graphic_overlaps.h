#pragma once
// Graphics that lie over, in or beside each other by mistake.
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;

/// Makes one of two graphics that cover much of each other.
void merge_overlapping_graphics(DLIST<POLY_BASE>& nodes);
/// Lets a graphic take over those that stand in it.
void absorb_nested_graphics(DLIST<POLY_BASE>& nodes);
/// Hangs regions that stand below an outline beside it.
void lift_regions_out_of_outlines(DLIST<POLY_BASE>& nodes);
/// Makes a rule of small outlines that stand in a row: they are a line of signs rather than a graphic.
void retype_rows_of_signs(DLIST<POLY_BASE>& nodes);
/// Drops graphics that are as small or narrow as a bullet, a shadow or an ornament.
void drop_small_graphics(DLIST<POLY_BASE>& nodes, int resolution);

}  // namespace tevk
