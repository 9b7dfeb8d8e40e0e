/*
 * Draws outline nodes into a debug window. `draw_poly` asks `as_chain` for the kind of node: a
 * chain becomes one polygon through its corners, anything else a path of lines from its start. A
 * subtree is drawn by the same function, node by node.
 */
#include "engine/model/outlines/outline_drawing.h"

#include <utility>
#include <vector>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/vector_outline.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

void draw_chain(const POLY_STEP& outline, MANWIN& window, int pen) {
  window.pen_color(pen);
  window.brush_color(pen::none);
  std::vector<F4COORD> corners;
  int previous = -1;
  for (const ChainStep step : outline.steps()) {
    // Steps that go straight on add no corner. The first one always does, since -1 matches no
    // code.
    if (step.code != previous) corners.push_back(I2COORD(step.x, step.y));
    previous = step.code;
  }
  // A chain without steps still gives the polygon one point.
  if (corners.empty()) corners.push_back(outline.start);
  window.polygon(std::move(corners));
}

}  // namespace

void draw_poly_vect(const POLY_VECT& outline, MANWIN* window, int pen) {
  if (!window) return;
  window->pen_color(pen);
  I2COORD at = outline.start;
  window->move(at.x, at.y);
  for (const I2COORD step : outline.steps()) {
    at += step;
    window->draw(at.x, at.y);
  }
}

void draw_poly(const POLY_BASE& node, MANWIN* window, int pen) {
  if (!window) return;
  if (const POLY_STEP* chain = as_chain(&node)) {
    draw_chain(*chain, *window, pen);
  } else {
    draw_poly_vect(static_cast<const POLY_VECT&>(node), window, pen);
  }
}

void draw_poly_subtree(const POLY_BASE& node, MANWIN* window, int pen, int pen_step) {
  if (!window) return;
  // The pen travels with its node on a list of open nodes, so deep nesting needs no recursion. A
  // parent is drawn before its children, and the last child before the first.
  std::vector<std::pair<const POLY_BASE*, int>> open{{&node, pen}};
  while (!open.empty()) {
    const auto [next, colour] = open.back();
    open.pop_back();
    draw_poly(*next, window, colour);
    for (const POLY_BASE* child : next->children) open.emplace_back(child, colour + pen_step);
  }
}

}  // namespace tevk
