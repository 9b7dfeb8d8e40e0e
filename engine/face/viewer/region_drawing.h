#pragma once
// Regions in the viewer, with their lines, words and characters.
#include "engine/face/viewer/view.h"

namespace tevk {

/// A node of the outline tree and all regions below it. `selected` narrows this to what holds one outline; null shows
/// everything.
void draw_region(View& view, const POLY_BASE& node, const POLY_BASE* selected, int level = 0);

}  // namespace tevk
