#pragma once
// Reads a region's class map around outlines and boxes.
#include "engine/decomp/cell_map.h"

namespace tevk {

class PIXELS;
class POLY_STEP;
class POLY_VECT;

/// How text-like the labels under an outline are: 0 empty, 1 marked, 2 text. `scale` is page pixels to a label.
double outline_map_score(const POLY_STEP& outline, const PIXELS& hints, int scale);

/// Whether the text in more cells inside the outline runs vertically than upright; counted from the page's corner.
bool runs_vertically(const POLY_VECT& outline, const CellMap& map);

struct FrameCells {
  int text = 0;
  int nontext = 0;
  int doubtful = 0;
};
/// Counts the cells of the outer box, in pixels, but for those that the outline of the inner one passes or encloses.
FrameCells count_frame_cells(const RegionMaps& maps, const I2BOX& outer, const I2BOX& inner = {});

/// Whether a long thin box runs along a side of the map.
bool is_border_line_box(const I2BOX& box, const RegionMaps& maps);

}  // namespace tevk
