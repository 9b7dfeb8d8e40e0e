#pragma once
// Contour tracing: the borders of an image's ink, each as a closed chain of unit steps along pixel edges.
#include <cstdint>
#include <span>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

class PIXELS;

constexpr uint32_t kNoContour = 0xFFFFFFFF;

/// One closed border, walked with what it belongs to on the left: outer borders run along their bottom to the right
/// and up their right side, holes the other way round.
struct CONTOUR {
  I2COORD start;  // left end of a lowest run of the enclosed area, at the lower edge of its pixels
  I2BOX box;
  bool is_hole = false;
  int32_t area = 0;                 // enclosed pixels, always positive
  uint32_t enclosing = kNoContour;  // place in CONTOUR_TREE::contours, before this one's
  uint32_t step_count = 0;
  uint32_t first_byte = 0;  // in CONTOUR_TREE::steps
};

/// All borders of an image: outer borders lie in holes or in nothing, holes in outer borders.
/// Every contour follows the one that encloses it, and those in the same one are ordered by their first pixel, from
/// top to bottom, then left to right.
struct CONTOUR_TREE {
  std::vector<CONTOUR> contours;
  // Chain codes as outlines keep them: 0 right, 1 up, 2 left, 3 down; four to a byte, low bits first. Each contour
  // begins with a byte of its own, and the bits behind its last step are zero.
  std::vector<uint8_t> steps;

  std::span<const uint8_t> steps_of(const CONTOUR& contour) const {
    return std::span(steps).subspan(contour.first_byte, (contour.step_count + 3) / 4);
  }
};

/// Traces the ink of a 1-bit image inside `box`; what reaches out of the box is cut there.
/// Ink hangs together over corners, paper only over sides. When `is_cancelled` answers true, there are no contours.
CONTOUR_TREE trace_contours(const PIXELS& image, const I2BOX& box, bool (*is_cancelled)() = nullptr);

}  // namespace tevk
