#include "engine/lines/outline_shape_tests.h"

#include <cstdlib>

#include "host/image/image.h"

namespace tevk {

double line_aspect_bonus(const POLY_STEP&) { return 0; }
bool is_cell_strip(const POLY_STEP&, int) { return false; }
bool ends_touch_crossing_lines(const POLY_STEP&, const SegmentLines&, int) { return false; }
bool is_not_box_frame(const POLY_STEP&) { return false; }
bool has_only_tiny_holes(const POLY_STEP&) { return false; }
bool is_character_sized(const POLY_STEP&, int) { return false; }

bool holds_text(const POLY_STEP& outline, const PIXELS& image, int sides) {
  if (outline.get_tag() != kStraightEdges) return false;
  const int small_width = image.x_resolution() / 6;
  const int small_height = image.y_resolution() / 6;
  int steps = outline.step_count;
  int corners = outline.corner_count();
  int tiny = 0, small = 0, large = 0;
  for (const POLY_BASE* child : outline.children) {
    const POLY_STEP* hole = as_chain(child);
    if (!hole) continue;
    steps += hole->step_count;
    corners += hole->corner_count();
    const int width = hole->box.width();
    const int height = hole->box.height();
    ++(width < 5 && height < 5 ? tiny : width < small_width && height < small_height ? small : large);
  }
  const int ink = std::abs(outline.area_with_holes());
  if (corners == 0 || ink / corners >= 20 || tiny >= ink / 1000) return false;
  return small < large || (sides > 2 && steps * 0.94 < corners);
}

}  // namespace tevk
