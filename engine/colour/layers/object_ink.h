#pragma once
#include <optional>

#include "engine/colour/colour_distance.h"
#include "host/base/geometry.h"
#include "host/image/image.h"

namespace tevk {

/// What the ink of an object is measured on.
struct InkSource {
  const CImage& depths;  // of the strokes of the mask
  const CImage& colours;
};

struct ObjectArea {
  I2BOX box;             // of the object
  int margin = 0;        // pixels around it that are looked at, too
  CImage own_ink;        // when set, what the object encloses; the rest of the box counts as paper
  bool is_line = false;  // rules may have the colour of their ground
};

struct ObjectInk {
  bool has_colour = false;  // false: there is no paper to compare it with
  RGB8 colour;
};

/// The colour of an object's ink, freed from its blurred edges; none when the object is no text.
std::optional<ObjectInk> measure_ink(const ObjectArea& object, const InkSource& source);

}  // namespace tevk
