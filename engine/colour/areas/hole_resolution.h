#pragma once
#include "engine/colour/colour_distance.h"
#include "engine/model/outlines/vector_outline.h"

namespace tevk {

/// Leaves no holes below a node: what fills one lies in the area around it, or the hole becomes an area itself.
void resolve_holes(POLY_BASE& top);

/// Drops rectangles that tell nothing new: of the colour of the one around them, or nearly covered by another.
/// With the colours of a drawn page, the black ground behind table cells goes, too: it is their rules.
void simplify_rectangles(POLY_BASE& top, const RgbPalette* drawn_colours);

/// What lies directly in a node.
struct ChildColours {
  int count = 0;
  int rectangles = 0;
  int of_its_colour = 0;
  POLY_VECT* cover = nullptr;  // a rectangle that is nearly all of the node
  int main_colour = 0;         // what most of them have, unless the largest stands for all
};
ChildColours child_colour_summary(const POLY_BASE& node);

}  // namespace tevk
