/*
 * Fits vertices into a box by clamping both ends of an edge and rebuilding the outline from the
 * differences. The tree version hands the nodes one by one to the single-node version.
 */
#include "engine/decomp/region_clip.h"

#include <algorithm>
#include <vector>

#include "engine/model/outlines/vector_outline.h"

namespace tevk {
namespace {

I2COORD clamp_to(const I2BOX& box, int x, int y) {
  return {std::clamp<int>(x, box.left, box.right), std::clamp<int>(y, box.top, box.bottom)};
}

}  // namespace

void clip_outline_to_box(POLY_BASE& node, const I2BOX& box) {
  if (node.kind != POLYT_VECT && node.kind != POLYT_REGN) return;
  if (node.box.right <= box.right && node.box.bottom <= box.bottom) return;
  POLY_VECT& outline = static_cast<POLY_VECT&>(node);
  const I2BOX clipped(clamp_to(box, outline.box.left, outline.box.top),
                      clamp_to(box, outline.box.right, outline.box.bottom));
  const uint8_t depth = outline.depth;
  std::vector<I2COORD> steps;
  steps.reserve(outline.steps().size());
  for (VectorEdge edge : outline.edges()) {
    // Differences of clamped vertices keep a closed outline closed. With the right side at 100, an
    // edge from x 90 to 120 becomes 10 long, and one from 110 to 120 shrinks to nothing.
    steps.push_back(clamp_to(box, edge.end_x(), edge.end_y()) - clamp_to(box, edge.x, edge.y));
  }
  outline.set_steps(clamp_to(box, outline.start.x, outline.start.y), steps);
  outline.box = clipped;
  // Saved before the steps are replaced, so the nesting depth outlasts that call.
  outline.depth = depth;
}

void clip_outline_tree(DLIST<POLY_BASE>& nodes, const I2BOX& box) {
  const I2BOX inner(0, 0, box.right, box.bottom);
  for (POLY_BASE* root : nodes) {
    for_subtree(*root, [&](POLY_BASE& node) { clip_outline_to_box(node, &node == root ? box : inner); });
  }
}

}  // namespace tevk
