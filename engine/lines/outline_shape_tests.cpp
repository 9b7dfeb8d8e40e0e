#include "engine/lines/outline_shape_tests.h"

namespace tevk {

double line_aspect_bonus(const POLY_STEP&) { return 0; }
bool is_cell_strip(const POLY_STEP&, int) { return false; }
bool ends_touch_crossing_lines(const POLY_STEP&, const SegmentLines&, int) { return false; }
bool is_not_box_frame(const POLY_STEP&) { return false; }
bool has_only_tiny_holes(const POLY_STEP&) { return false; }
bool is_character_sized(const POLY_STEP&, int) { return false; }

}  // namespace tevk
