#pragma once
// From a scan to the images that a page is read on.
#include "host/image/image.h"
#include "host/image/shapes/print_direction.h"

namespace tevk {

/// How a scan was turned for its lines to run along rows or columns.
struct Tilt {
  double angle = 0;       // radians clockwise
  I2COORD size = {1, 1};  // of the scan before, whose pixels were square
};

struct ReadingImages {
  CImage ink;
  CImage colour;             // in colours or grey, and in the size of the scan; empty for a bilevel one
  PrintDirection direction;  // of the scan; both were turned by it, after its tilt was
  bool is_dotted = false;    // needles printed it, in dots that don't touch
  Tilt tilt = {};
};

/// Gives the scan its true resolution, separates ink from paper, and enlarges what is too small to be read.
ReadingImages images_for_reading(CImage scan);

}  // namespace tevk
