/*
 * Finds outlines whose children follow one another with like sizes and colours, and dissolves
 * those children into their parent. One walk over the subtree only sets flags and a second one
 * removes nodes, so each outline is judged with its children still in place.
 */
#include "engine/colour/areas/shade_patterns.h"

#include <cstdlib>

#include "engine/colour/areas/node_moves.h"
#include "engine/model/outlines/node_colour.h"

namespace tevk {
namespace {

bool is_shade_pattern(const POLY_BASE& node, const RgbPalette& palette) {
  constexpr int kAlike = 500, kFar = 1000000;
  const int tolerance = node.box.width() / 10;
  int count = 0, alike_wide = 0, alike_high = 0, alike_coloured = 0;
  int width = 0, height = 0, colour = node.get_color(), distance = kFar;
  for (const POLY_BASE* child : node.children) {
    if (child->area < 0) continue;
    ++count;
    // Each child is compared with the one before it, so the order of the children matters.
    alike_wide += std::abs(child->box.width() - width) < tolerance;
    alike_high += std::abs(child->box.height() - height) < tolerance;
    if (colour < kNoColour && child->get_color() < kNoColour) {
      distance = colour_distance(palette[colour], palette[child->get_color()]);
    }
    alike_coloured += distance < kAlike;
    width = child->box.width();
    height = child->box.height();
    colour = child->get_color();
  }
  // A width of 300 gives a tolerance of 30: eleven children may suffice if colours repeat as well,
  // while sizes alone need more than 30.
  if (count > 10 && count > tolerance / 3 && alike_coloured > count / 3 &&
      (alike_wide > count / 2 || alike_high > count / 2)) {
    return true;
  }
  return count > tolerance && alike_wide > 3 * count / 4 && alike_high > 3 * count / 4;
}

}  // namespace

void dissolve_shade_patterns(POLY_BASE& top, const RgbPalette& palette) {
  constexpr int kSmallest = 10;
  for_subtree(top, [&palette](POLY_BASE& node) {
    if (node.box.width() <= kSmallest || node.box.height() <= kSmallest || !is_shade_pattern(node, palette)) return;
    for (POLY_BASE* child : node.children) {
      if (child->area >= 0) child->set_flag(NodeFlag::pattern, true);
    }
  });
  decide_upwards(top, [](POLY_BASE& node) {
    if (node.area <= 0 || !node.test_flag(NodeFlag::pattern)) return NodeFate::keep;
    // Each dissolved child overwrites this, so the last one decides the colour.
    node.parent->set_color(node.get_color());
    return NodeFate::dissolve;
  });
}

}  // namespace tevk
