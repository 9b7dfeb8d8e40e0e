#pragma once
// Outlines drawn back as ink.
#include <functional>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/vector_outline.h"
#include "host/image/image.h"

namespace tevk {

/// Draws the chains of a tree that are wanted, in the size of an image. What lies in one of them is ink, in two is a
/// hole again.
CImage ink_of_chains(const DLIST<POLY_BASE>& tree, const CImage& size,
                     const std::function<bool(const POLY_BASE&)>& is_wanted);

/// Adds the ink between a chain and its holes to an image in which its box begins at `place`. Chains may lie over each
/// other.
void add_ink_of_chain(const POLY_STEP& chain, I2COORD place, CImage& ink);

/// Turns over the pixels along the upright edges of an outline whose box begins at `place`; `fill_between_edges` then
/// fills it. What lies outside of the image is left out.
void xor_outline_into_bits(const POLY_VECT& outline, I2COORD place, CImage& image);

/// Adds the rule lines of a tree, and what else is marked as they are. Lines lie over each other where they cross.
void add_ink_of_lines(const DLIST<POLY_BASE>& tree, CImage& ink);

/// Fills an image in which only the left and right edges of outlines are set (`POLY_STEP::render_xor`).
void fill_between_edges(CImage& edges);

}  // namespace tevk
