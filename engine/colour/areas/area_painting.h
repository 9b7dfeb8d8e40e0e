#pragma once
// Areas painted back into an image of 8 bits a pixel.
#include "engine/model/outlines/vector_outline.h"
#include "host/image/image.h"

namespace tevk {

/// Fills what an area encloses with its colour, or with that of the area around it.
void fill_outline_colour(const POLY_VECT& area, CImage& image, bool of_parent = false);
/// The same for nodes with all below them, which lie on top. Chains are filled, too.
void paint_outline_tree(const DLIST<POLY_BASE>& nodes, CImage& image);

/// Adds 1 where an outline enters a row, and takes 1 off behind the last pixel inside; the other way round for holes.
void mark_outline_edges(const POLY_VECT& area, CImage& image);
/// Makes each pixel tell in how many areas it lies. Holes count against what is around them.
void rasterise_outline_tree(const DLIST<POLY_BASE>& areas, CImage& image);

}  // namespace tevk
