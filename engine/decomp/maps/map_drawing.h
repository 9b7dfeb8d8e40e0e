#pragma once
// Draws outlines into a region's class map.
#include <cstdint>

#include "engine/decomp/cell_map.h"

namespace tevk {

class POLY_STEP;
class POLY_VECT;

enum class CellChange { set, clear };
enum class OutlineDepth { alone, with_children };

/// Changes bits of the cells that a chain outline passes.
void draw_outline_cells(const POLY_STEP& outline, const RegionMaps& maps, uint8_t bits, OutlineDepth depth,
                        CellChange change = CellChange::set);
/// Sets bits of the cells on the sides of a vector outline.
void draw_polygon_cells(const POLY_VECT& outline, const RegionMaps& maps, uint8_t bits);
/// Changes bits of the cells that a vector outline covers, by the pixel row at the top of each.
void fill_polygon_cells(const POLY_VECT& outline, const RegionMaps& maps, uint8_t bits,
                        CellChange change = CellChange::set);

/// Marks the inside of a text region, whose cells are no longer doubtful. `area` is `cell::text_area`, with
/// `cell::dense_area` for many well-aligned groups.
void mark_region_cells(const POLY_VECT& outline, const RegionMaps& maps, uint8_t area);

}  // namespace tevk
