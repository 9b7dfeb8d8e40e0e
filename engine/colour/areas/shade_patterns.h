#pragma once
#include "engine/colour/colour_distance.h"
#include "engine/model/outlines/outline_node.h"

namespace tevk {

/// Dissolves the small areas that shade a larger one: many alike, in rows. It takes their colour.
void dissolve_shade_patterns(POLY_BASE& top, const RgbPalette& palette);

}  // namespace tevk
