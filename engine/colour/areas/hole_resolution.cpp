/*
 * Rewrites a tree of colour outlines in place, where a negative area means a hole. Both
 * resolve_holes and simplify_rectangles work upwards, so a node is judged by children that have
 * already been settled. child_colour_summary gives the figures for these verdicts, and a node that
 * vanishes can first pass its outline to the child covering it.
 */
#include "engine/colour/areas/hole_resolution.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "engine/colour/areas/node_moves.h"
#include "engine/model/outlines/node_colour.h"

namespace tevk {
namespace {

bool is_rectangular(const POLY_BASE& node) { return node.test_shape(ShapeFlag::rectangular); }

/// The child stands for the node from now on.
void take_outline(POLY_VECT& child, const POLY_BASE& node) {
  // The colour stays the child's own. This must come before the node is dissolved, which deletes
  // it.
  child.copy_steps(static_cast<const POLY_VECT&>(node));
  child.depth = node.depth;
  child.set_shape_flags(node.shape_flags());
}

void dissolve_children(POLY_BASE& node) {
  DLIST_ITERATOR<POLY_BASE> at(node.children);
  // Grandchildren are put in before the walk's place, so just one level goes.
  for (POLY_BASE* child = at.begin(); child;) child = dissolve_node(at);
}

/// Makes an outline run the other way round, so that its area changes sign.
void reverse_outline(POLY_VECT& outline) {
  // Steps (10, 0), (0, 5), (-10, 0), (0, -5) become (0, 5), (10, 0), (0, -5), (-10, 0). The
  // outline is closed, so the start can stay.
  std::vector<I2COORD> steps(outline.steps().rbegin(), outline.steps().rend());
  for (I2COORD& step : steps) step = -step;
  outline.fit_box_to_children(outline.start, steps);
}

NodeFate resolve_hole(POLY_VECT& hole) {
  const ChildColours inside = child_colour_summary(hole);
  const bool are_rectangles = inside.rectangles == inside.count;
  if (inside.count == 0) {
    if (hole.test_flag(NodeFlag::pattern)) return NodeFate::remove;
    reverse_outline(hole);
    return NodeFate::keep;
  }
  if (!inside.cover && !are_rectangles) {
    hole.set_color(inside.main_colour);
    reverse_outline(hole);
    return NodeFate::keep;
  }
  if (!inside.cover && inside.of_its_colour == inside.count) {
    dissolve_children(hole);
    reverse_outline(hole);
    return NodeFate::keep;
  }
  // Holes that get here dissolve: those with a cover, or with rectangles not all of the hole's
  // colour. The copied steps run the way of a hole, so the cover has to be reversed.
  if (inside.cover && are_rectangles && is_rectangular(hole)) {
    take_outline(*inside.cover, hole);
    reverse_outline(*inside.cover);
  }
  return NodeFate::dissolve;
}

}  // namespace

ChildColours child_colour_summary(const POLY_BASE& node) {
  constexpr int64_t kNearlyAll = 90;  // percent
  ChildColours found;
  if (node.children.empty()) return found;
  std::array<int64_t, kNoColour> areas{};
  POLY_BASE* largest = nullptr;
  for (POLY_BASE* child : node.children) {
    const int colour = child->get_color();
    ++found.count;
    found.rectangles += is_rectangular(*child);
    found.of_its_colour += colour == node.get_color();
    if (colour < kNoColour) areas[colour] += std::abs(child->area);
    if (!largest || std::abs(child->area) > std::abs(largest->area)) largest = child;
  }
  const auto [less, more] = std::minmax<int64_t>({std::abs(node.area), std::abs(largest->area)});
  const bool is_cover = is_rectangular(*largest) && more > 0 && less * 100 / more >= kNearlyAll;
  if (is_cover) found.cover = static_cast<POLY_VECT*>(largest);
  const auto most = std::ranges::max_element(areas);
  const int colour = largest->get_color();
  const int64_t of_largest = colour < kNoColour ? areas[colour] : 0;
  // Another colour wins only with more than 1.5 times the area that the largest child's colour has
  // in all: 500 against 300 does, 450 doesn't.
  found.main_colour = 2 * *most > 3 * of_largest ? static_cast<int>(most - areas.begin()) : colour;
  return found;
}

void resolve_holes(POLY_BASE& top) {
  decide_upwards(top, [](POLY_BASE& node) {
    return node.area < 0 ? resolve_hole(static_cast<POLY_VECT&>(node)) : NodeFate::keep;
  });
}

void simplify_rectangles(POLY_BASE& top, const RgbPalette* drawn_colours) {
  // Rectangles right below top are spared here, even if top has their colour.
  decide_upwards(top, [&top](POLY_BASE& node) {
    const POLY_BASE& around = *node.parent;
    const bool says_nothing =
        &around != &top && is_rectangular(around) && is_rectangular(node) && around.get_color() == node.get_color();
    return says_nothing ? NodeFate::dissolve : NodeFate::keep;
  });
  if (drawn_colours) {
    decide_upwards(top, [drawn_colours](POLY_BASE& node) {
      const int colour = node.get_color();
      const bool is_black = colour < kNoColour && snap_grey_extreme((*drawn_colours)[colour]).word() == kBlack;
      const ChildColours inside = child_colour_summary(node);
      if (!is_rectangular(node) || !is_black || inside.rectangles < inside.count) return NodeFate::keep;
      int64_t covered = 0;
      for (const POLY_BASE* child : node.children) covered += child->area;
      // For an area of 1000 the children must add up to more than 700.
      return covered > int64_t{node.area} * 7 / 10 ? NodeFate::dissolve : NodeFate::keep;
    });
  }
  // With nested covers the innermost ends up with the outermost outline, as each level hands its
  // own down.
  decide_upwards(top, [](POLY_BASE& node) {
    POLY_VECT* cover = is_rectangular(node) ? child_colour_summary(node).cover : nullptr;
    if (!cover) return NodeFate::keep;
    take_outline(*cover, node);
    return NodeFate::dissolve;
  });
}

}  // namespace tevk
