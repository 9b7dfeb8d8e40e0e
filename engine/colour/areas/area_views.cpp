/*
 * Draws a tree of areas in a debug window as big as the top area, and does nothing unless the
 * parameter is set.
 */
#include "engine/colour/areas/area_views.h"

#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"
#include "host/image/debug_window.h"

namespace tevk {

void show_areas(const POLY_BASE& top, std::string_view caption, const INT_THRESHOLD& is_wanted,
                const POLY_BASE* regions) {
  if (!is_wanted) return;
  constexpr int kRegionPen = pen::red, kRectanglePen = pen::gold, kOtherPen = pen::cyan;
  // One pixel more than the right and bottom sides, so that lines on them still fit in.
  const auto window = MANWIN::create_window(
      caption, {0, 0, static_cast<float>(top.box.right + 1), static_cast<float>(top.box.bottom + 1)});
  if (!window) return;
  // Regions come first, so that the areas are drawn over them. Nodes that are no regions are left
  // out.
  if (regions) {
    for_subtree(*regions, [&window](const POLY_BASE& node) {
      if (as_region(&node)) draw_poly(node, window.get(), kRegionPen);
    });
  }
  for_subtree(top, [&window](const POLY_BASE& node) {
    draw_poly(node, window.get(), node.test_shape(ShapeFlag::rectangular) ? kRectanglePen : kOtherPen);
  });
  window->update();
}

}  // namespace tevk
