#include "engine/colour/areas/area_tree.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <memory>

#include "engine/colour/areas/area_views.h"
#include "engine/colour/areas/edge_map.h"
#include "engine/colour/areas/hole_resolution.h"
#include "engine/colour/areas/node_moves.h"
#include "engine/colour/areas/outline_dumps.h"
#include "engine/colour/areas/rectangle_check.h"
#include "engine/colour/areas/shade_patterns.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/node_colour.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/regions/region.h"
#include "engine/params/colour.h"

namespace tevk {
namespace {

/// What an area must have to count, in pixels of the indexed image.
struct AreaLimits {
  explicit AreaLimits(const CImage& image)
      : least_area(static_cast<int>(static_cast<float>(image.x_resolution()) * kSquareInches *
                                    static_cast<float>(image.y_resolution()))),
        long_side(image.x_resolution() / 2) {}

  bool is_large(const POLY_BASE& node) const {
    return std::abs(node.area) > least_area && node.box.width() > kLeastSide && node.box.height() > kLeastSide &&
           std::abs(node.area) > node.perimeter();
  }
  /// Bars may be narrower.
  bool is_large_or_long(const POLY_BASE& node) const {
    const int width = node.box.width(), height = node.box.height();
    return (width >= long_side && height > kLeastSide) || (height >= long_side && width > kLeastSide) || is_large(node);
  }

  static constexpr float kSquareInches = 0.2f;
  static constexpr int kLeastSide = 4;
  int least_area;
  int long_side;
};

/// A hole has the colour of most that fills it. One that nothing fills is marked.
void colour_holes(POLY_BASE& top) {
  for_subtree(top, [](POLY_BASE& node) {
    if (node.area >= 0) return;
    std::array<int64_t, kNoColour> areas{};
    const POLY_BASE* largest = nullptr;
    for (const POLY_BASE* child : node.children) {
      if (child->area <= 0) continue;
      if (!largest || child->area > largest->area) largest = child;
      if (child->get_color() < kNoColour) areas[child->get_color()] += child->area;
    }
    node.set_flag(NodeFlag::pattern, !largest);
    if (!largest) return;
    const auto most = std::ranges::max_element(areas);
    node.set_color(*most > 0 ? static_cast<int>(most - areas.begin()) : largest->get_color());
  });
}

/// Hangs polygons of the chains below a node under another one.
void copy_as_polygons(const POLY_BASE& from, POLY_BASE& to) {
  for (const POLY_BASE* node : from.children) {
    const POLY_STEP* chain = as_chain(node);
    if (!chain) continue;
    auto polygon = std::make_unique<POLY_VECT>();
    outline_to_region_polygon(*polygon, *chain, 1);
    polygon->set_shape_flags({});
    copy_as_polygons(*chain, *polygon);
    to.add_child(polygon.release());
  }
}

/// The area behind all others, or a frame around them when there is none, stands for the whole image.
OwnedNodes with_ground(POLY_VECT& frame) {
  OwnedNodes tree;
  if (frame.children.empty()) return tree;
  POLY_VECT* ground = covering_child(frame);
  if (ground) {
    frame.children.remove(ground);
    ground->copy_steps(frame);
    ground->set_shape(ShapeFlag::rectangular, true);
  } else {
    ground = new POLY_VECT;
    ground->copy_steps(frame);
    ground->set_color(main_colour_inside(frame));
  }
  ground->parent = nullptr;
  ground->adopt_children(frame.children);
  tree.append_at_end(ground);
  return tree;
}

}  // namespace

OwnedNodes find_colour_areas(const CImage& indexed, const RgbPalette& palette, ColourOrigin origin, CImage* edges) {
  const AreaLimits limits(indexed);
  OwnedNodes traced;
  POLY_REGN& image = make_page_outline(indexed.x_size(), indexed.y_size(), traced);
  CImage copy = indexed;
  trace_block_contours(PIXELS(&copy), traced, false);
  show_areas(image, "NEW outlines", cpparse_drawrectoutline);

  const auto drop_small = [&] {
    prune_tree(image, [&](const POLY_BASE& node) { return limits.is_large_or_long(node); });
  };
  if (origin.is_textual_pdf || !origin.has_palette) drop_small();
  show_areas(image, "remove letter outlines", cpparse_drawrectoutline);
  colour_holes(image);
  if (origin.is_textual_pdf) {
    dissolve_shade_patterns(image, palette);
    drop_small();
  } else {
    prune_tree(image, [&](const POLY_BASE& node) { return limits.is_large(node); });
  }

  POLY_VECT frame;
  frame.set_box({0, 0, indexed.x_size(), indexed.y_size()});
  copy_as_polygons(image, frame);
  for_subtree<POLY_BASE>(frame, [&](POLY_BASE& node) {
    if (&node == &frame) return;
    auto& area = static_cast<POLY_VECT&>(node);
    const bool is_rectangle = check_rectangle(area);
    area.set_shape(ShapeFlag::rectangular, is_rectangle);
    if (!is_rectangle) show_areas(area, "ccc", cpparse_drawtrimmedregions);
  });
  if (edges) clear_edges_along_rect_regions(frame.children, *edges);
  resolve_holes(frame);
  OwnedNodes areas = with_ground(frame);
  if (!areas.empty()) simplify_rectangles(*areas.front(), origin.is_textual_pdf ? &palette : nullptr);
  if (!areas.empty()) show_areas(*areas.front(), "background_outline_tree", cpparse_drawlastoutline);
  dump_outlines("coutline.txt", areas);
  return areas;
}

}  // namespace tevk
