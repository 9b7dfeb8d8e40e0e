#pragma once
// Paints character groups into a region's maps.
#include <cstdint>

#include "engine/decomp/cell_map.h"
#include "engine/decomp/maps/map_drawing.h"

namespace tevk {

class CHAR_GROUP;

/// The cells of a box, right and bottom one past the last one; none in the map's last row and column.
I2BOX cells_of_box(const I2BOX& box, const RegionMaps& maps);
/// The cells of a group. Those of one that repeats along a row reach out by the height of its text line.
I2BOX group_cell_box(const CHAR_GROUP& group, const RegionMaps& maps);

/// The score that a text group leaves on the map; 0 for a group that is too plain or too badly aligned.
int group_text_score(const CHAR_GROUP& group);

struct GroupPaint {
  uint8_t group_class = 0;  // `cell::text` to `cell::line`
  int score = 0;            // of a text group
  bool whole_box = false;   // for other classes: the box as well as the outlines
  CellChange change = CellChange::set;
};
void paint_group_class(const CHAR_GROUP& group, const GroupPaint& paint, const RegionMaps& maps);

}  // namespace tevk
