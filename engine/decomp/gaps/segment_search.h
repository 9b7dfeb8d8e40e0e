#pragma once
// White space that separates the text of a region: rows from rows, columns from columns.
#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CLUMP;
class POLY_REGN;

struct SegmentSearch {
  CellMap classes;         // loses the text-area bit where a gap lies
  CellMap scores;          // taken as text sizes
  bool rows_only = false;  // for a region that is known to be one column of text
};

/// Appends the gaps to the list, in cells, and replaces each region that they cut into pieces by its pieces. Regions
/// of vertical text are left alone.
void find_region_segments(const SegmentSearch& search, DLIST<POLY_REGN>& regions, DLIST<CLUMP>& gaps);
/// The same for the regions of vertical text, and only for them.
void find_rotated_region_segments(const SegmentSearch& search, DLIST<POLY_REGN>& regions, DLIST<CLUMP>& gaps);

/// Turns a map by a quarter to the left, and back; the target is as high as the source is wide.
void rotate_map_quarter(const CellMap& turned, const CellMap& map);
void unrotate_map_quarter(const CellMap& map, const CellMap& turned);

}  // namespace tevk
