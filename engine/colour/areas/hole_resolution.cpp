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

POLY_VECT* largest_child(const POLY_BASE& node) {
  POLY_BASE* largest = nullptr;
  for (POLY_BASE* child : node.children) {
    if (!largest || std::abs(child->area) > std::abs(largest->area)) largest = child;
  }
  return static_cast<POLY_VECT*>(largest);
}

/// What fills a hole.
struct Filling {
  explicit Filling(const POLY_BASE& hole) {
    for (const POLY_BASE* child : hole.children) {
      is_empty = false;
      are_rectangles = are_rectangles && is_rectangular(*child);
      have_its_colour = have_its_colour && child->get_color() == hole.get_color();
    }
  }

  bool is_empty = true;
  bool are_rectangles = true;
  bool have_its_colour = true;
};

/// The child stands for the node from now on.
void take_outline(POLY_VECT& child, const POLY_BASE& node) {
  child.copy_steps(static_cast<const POLY_VECT&>(node));
  child.depth = node.depth;
  child.set_shape_flags(node.shape_flags());
}

void dissolve_children(POLY_BASE& node) {
  DLIST_ITERATOR<POLY_BASE> at(node.children);
  for (POLY_BASE* child = at.begin(); child;) child = dissolve_node(at);
}

/// Makes an outline run the other way round, so that its area changes sign.
void reverse_outline(POLY_VECT& outline) {
  std::vector<I2COORD> steps(outline.steps().rbegin(), outline.steps().rend());
  for (I2COORD& step : steps) step = -step;
  outline.fit_box_to_children(outline.start, steps);
}

NodeFate resolve_hole(POLY_VECT& hole) {
  const Filling filling(hole);
  if (filling.is_empty) {
    if (hole.test_flag(NodeFlag::pattern)) return NodeFate::remove;
    reverse_outline(hole);
    return NodeFate::keep;
  }
  POLY_VECT* cover = covering_child(hole);
  if (!cover && !filling.are_rectangles) {
    hole.set_color(main_colour_inside(hole));
    reverse_outline(hole);
    return NodeFate::keep;
  }
  if (!cover && filling.have_its_colour) {
    dissolve_children(hole);
    reverse_outline(hole);
    return NodeFate::keep;
  }
  if (cover && filling.are_rectangles && is_rectangular(hole)) {
    take_outline(*cover, hole);
    reverse_outline(*cover);
  }
  return NodeFate::dissolve;
}

}  // namespace

POLY_VECT* covering_child(const POLY_BASE& node) {
  constexpr int64_t kNearlyAll = 90;
  POLY_VECT* child = largest_child(node);
  if (!child || !is_rectangular(*child)) return nullptr;
  const int64_t less = std::min(std::abs(node.area), std::abs(child->area));
  const int64_t more = std::max(std::abs(node.area), std::abs(child->area));
  return more > 0 && less * 100 / more >= kNearlyAll ? child : nullptr;
}

int main_colour_inside(const POLY_BASE& node) {
  std::array<int64_t, kNoColour> areas{};
  for (const POLY_BASE* child : node.children) {
    if (child->get_color() < kNoColour) areas[child->get_color()] += std::abs(child->area);
  }
  const auto most = std::ranges::max_element(areas);
  const int colour = largest_child(node)->get_color();
  const int64_t of_largest = colour < kNoColour ? areas[colour] : 0;
  return 2 * *most > 3 * of_largest ? static_cast<int>(most - areas.begin()) : colour;
}

void resolve_holes(POLY_BASE& top) {
  decide_upwards(top, [](POLY_BASE& node) {
    return node.area < 0 ? resolve_hole(static_cast<POLY_VECT&>(node)) : NodeFate::keep;
  });
}

void simplify_rectangles(POLY_BASE& top, const RgbPalette* drawn_colours) {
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
      if (!is_rectangular(node) || !is_black || !Filling(node).are_rectangles) return NodeFate::keep;
      int64_t covered = 0;
      for (const POLY_BASE* child : node.children) covered += child->area;
      return covered > int64_t{node.area} * 7 / 10 ? NodeFate::dissolve : NodeFate::keep;
    });
  }
  decide_upwards(top, [](POLY_BASE& node) {
    POLY_VECT* cover = is_rectangular(node) ? covering_child(node) : nullptr;
    if (!cover) return NodeFate::keep;
    take_outline(*cover, node);
    return NodeFate::dissolve;
  });
}

}  // namespace tevk
