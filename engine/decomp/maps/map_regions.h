#pragma once
// From class maps to regions and back.
#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
class POLY_REGN;
class POLY_VECT;

/// The outlines, in cells, of the stretches of cells that have one of the bits and no line in them, below a root that
/// the list gets.
void trace_cells(const CellMap& classes, uint8_t bits, DLIST<POLY_BASE>& tree);

enum class MapLevels { outer, outer_and_holes };

/// Appends a text region for each stretch of doubtful or text-area cells without lines in them. Their pixels count from
/// the map's corner.
void regions_from_map(const CellMap& classes, MapLevels levels, DLIST<POLY_REGN>& regions);

/// Appends a graphic region for each outline of cells, and for those inside them, but for holes and single cells.
void graphic_regions_for_outlines(const DLIST<POLY_BASE>& outlines, DLIST<POLY_REGN>& regions);

/// Moves an outline from the map's corner to its place on the page.
void move_to_page(POLY_VECT& outline, const RegionMaps& maps);

/// Marks the cells of graphic containers below a node as pictures, and takes the mark from those of text regions.
void draw_region_map(const POLY_BASE& node, const RegionMaps& maps);

}  // namespace tevk
