#pragma once
// Characters in the viewer: groups of outlines, and the results that they were taken for.
#include "engine/face/viewer/view.h"

namespace tevk {

class CHAR_RESULT;

/// One group with its rows, its slant and the places where it may be cut. `colour` is what its place calls for.
void draw_group(View& view, const CHAR_GROUP& group, const POLY_BASE* selected, int colour);
/// One result. With a negative index its label stands below the box.
void draw_result(View& view, const CHAR_RESULT& result, int index);
/// A node of the outline tree and all below it.
void draw_outline_boxes(View& view, const POLY_BASE& node, const POLY_BASE* selected, int level);

/// The colours of a mode for the values 0 to 15. Unknown modes have the first one's.
int group_colour(uint32_t mode, int value);
int result_colour(uint32_t mode, int value);

}  // namespace tevk
