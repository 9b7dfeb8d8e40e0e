#pragma once
#include "engine/face/viewer/view.h"

namespace tevk {

/// The coarse maps from which the region was made: a letter for each bit of a cell, and how much speaks for text there.
void draw_cell_maps(View& view, const POLY_REGN& region);

}  // namespace tevk
