#pragma once
// Contour tracing: the borders of an image's ink, each as a closed chain of unit steps along pixel edges.
#include <cstdint>
#include <span>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

class PIXELS;

constexpr uint32_t kNoContour = 0xFFFFFFFF;

/// One closed border. The ink lies to the right of the walk: outer borders run clockwise on the screen, holes the
/// other way round. Ink hangs together over corners, paper only over sides.
struct CONTOUR {
  I2COORD start;  // left end of a lowest run of the enclosed area, at the lower edge of its pixels
  I2BOX box;
  int32_t area = 0;  // enclosed pixels, always positive
  bool is_hole = false;
  // The steps in CONTOUR_TREE::codes, in the order of the walk: 0 up, 1 right, 2 down, 3 left, one to a byte.
  uint32_t first_code = 0;
  uint32_t code_count = 0;
  // Places in CONTOUR_TREE::contours; kNoContour for none.
  uint32_t first_inner = kNoContour;
  uint32_t next_sibling = kNoContour;
};

/// All borders of an image: each outer border holds its holes, each hole the ink in it.
/// Siblings run from top to bottom, then left to right by their first pixel.
struct CONTOUR_TREE {
  std::vector<CONTOUR> contours;
  std::vector<uint8_t> codes;
  uint32_t first_root = kNoContour;

  std::span<const uint8_t> codes_of(const CONTOUR& contour) const {
    return std::span(codes).subspan(contour.first_code, contour.code_count);
  }
};

/// Traces the ink inside `box`; what reaches out of the box is cut there. Takes a 1-bit image.
CONTOUR_TREE trace_contours(const PIXELS& image, const I2BOX& box);

}  // namespace tevk
