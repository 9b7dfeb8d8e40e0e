#pragma once
// Outlines drawn back as ink.
#include <functional>

#include "engine/model/outlines/outline_node.h"
#include "host/image/image.h"

namespace tevk {

/// Draws the chains of a tree that are wanted, in the size of an image. What lies in one of them is ink, in two is a
/// hole again.
CImage ink_of_chains(const DLIST<POLY_BASE>& tree, const CImage& size,
                     const std::function<bool(const POLY_BASE&)>& is_wanted);

/// Fills an image in which only the left and right edges of outlines are set (`POLY_STEP::render_xor`).
void fill_between_edges(CImage& edges);

}  // namespace tevk
