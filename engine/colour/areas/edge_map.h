#pragma once
// Where colours change on a page, besides the sides of rectangles and straight lines.
#include <cstdint>
#include <span>
#include <vector>

#include "engine/model/outlines/vector_outline.h"
#include "host/image/image.h"

namespace tevk {

/// Marks the pixels of an indexed image that differ from one beside them.
CImage colour_edge_image(const CImage& indexed);

/// Takes back the marks along an outline.
void clear_edges_along_outline(const POLY_VECT& outline, CImage& edges);
/// The same for all rectangles among polygons, and those below them.
void clear_edges_along_rect_regions(const DLIST<POLY_BASE>& areas, CImage& edges);

/// The marks by cells of 8 x 8 pixels of the page, without those in its zones: a byte each, two columns and two rows
/// more than the page has whole ones.
std::vector<uint8_t> render_edge_map(const CImage& edges, I2COORD page_size, std::span<const tagRECT> zones);

}  // namespace tevk
