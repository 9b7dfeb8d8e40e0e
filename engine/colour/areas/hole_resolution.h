#pragma once
#include "engine/colour/colour_distance.h"
#include "engine/model/outlines/vector_outline.h"

namespace tevk {

/// Leaves no holes below a node: what fills one lies in the area around it, or the hole becomes an area itself.
void resolve_holes(POLY_BASE& top);

/// Drops rectangles that tell nothing new: of the colour of the one around them, or nearly covered by another.
/// With the colours of a drawn page, the black ground behind table cells goes, too: it is their rules.
void simplify_rectangles(POLY_BASE& top, const RgbPalette* drawn_colours);

/// The area among the children that covers nearly all of the node; null for none.
POLY_VECT* covering_child(const POLY_BASE& node);

/// The colour that most of what lies in a node has, unless the largest child stands for it.
int main_colour_inside(const POLY_BASE& node);

}  // namespace tevk
