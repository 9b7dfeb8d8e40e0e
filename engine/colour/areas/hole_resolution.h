#pragma once
#include "engine/model/outlines/vector_outline.h"

namespace tevk {

/// Leaves no holes below a node: what fills one lies in the area around it, or the hole becomes an area itself.
void resolve_holes(POLY_BASE& top);

/// Drops rectangles that tell nothing new: of the colour of the one around them, or nearly covered by another.
/// `drops_black` also dissolves black ones that are mostly covered.
void simplify_rectangles(POLY_BASE& top, bool drops_black);

/// Makes an outline run the other way round, so that its area changes sign.
void reverse_outline(POLY_VECT& outline);

/// The area among the children that covers nearly all of the node; null for none.
POLY_VECT* covering_child(const POLY_BASE& node);

/// The colour that most of what lies in a node has, unless the largest child stands for it.
int main_colour_inside(const POLY_BASE& node);

}  // namespace tevk
