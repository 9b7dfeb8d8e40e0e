#pragma once
#include <vector>

#include "engine/colour/layers/colour_objects.h"
#include "host/base/geometry.h"

namespace tevk {

/// Objects that stand in a row and have one colour; or a rule line, alone.
struct ColourRow {
  std::vector<const ColourObject*> members;  // from left to right
  I2BOX box;
  int entry = 0;  // of the palette
};

/// From top to bottom. Specks are left out.
std::vector<ColourRow> find_colour_rows(const ColourObjects& found, int resolution);

}  // namespace tevk
