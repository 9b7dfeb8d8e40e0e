// Boxes that follow a region's changed outline.
#include "engine/model/regions/region.h"

namespace tevk {

int POLY_VECT::fit_box_to_children(I2COORD first, std::span<const I2COORD> steps) {
  int count = set_steps(first, steps);
  const I2BOX own = box;
  for (const POLY_BASE* child : children) box |= child->box;
  // Parents are touched only when a child reaches beyond the new outline.
  if (own.contains(box)) return count;
  for (POLY_BASE *below = this, *above = parent; above; below = above, above = above->parent) {
    // The first region that keeps its box ends the climb, so nothing above it grows either.
    if (const POLY_REGN* region = as_region(above); region && region->test_flags(RegionFlag::keeps_box)) break;
    above->box |= below->box;
  }
  return count;
}

}  // namespace tevk
