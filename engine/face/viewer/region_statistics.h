#pragma once
// What is written beside regions in the viewer.
#include "engine/face/viewer/view.h"

namespace tevk {

/// Numbers a region in the order of the drawing, with its place in the reading order once the zones are known.
void write_region_number(View& view, const POLY_REGN& region, int colour);

/// The border of a text region and the figure that was asked for, in the colour of what the region is.
void draw_region_statistics(View& view, const POLY_REGN& region);

}  // namespace tevk
