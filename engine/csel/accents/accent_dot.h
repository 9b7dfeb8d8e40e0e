#pragma once
#include "engine/csel/accents/accent_measures.h"

namespace tevk {

struct AccentDot {
  bool is_dot = false;      // the zone is filled as a dot fills it
  int height_percent = 0;   // of the glyph
  int density_percent = 0;  // ink in the mark's box
};

AccentDot measure_dot(const AccentZone& zone, uint8_t possible);

/// Whether the mark is the dot of an i, and not one of the other possible accents.
bool is_dot_accent(const AccentDot& dot, const AccentZone& zone, const AccentMeasures& measures, uint8_t possible);

}  // namespace tevk
