/*
 * Builds the tree of coloured areas of an indexed image. Contours are traced as chains, small ones
 * are pruned, and holes take the colour of what fills them. The remaining chains are copied as
 * polygons under a frame the size of the image, where rectangles are recognised and holes
 * resolved. At the end one area is made the ground, and all others hang below it.
 */
#include "engine/colour/areas/area_tree.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <memory>

#include "engine/colour/areas/area_limits.h"
#include "engine/colour/areas/area_views.h"
#include "engine/colour/areas/edge_map.h"
#include "engine/colour/areas/hole_resolution.h"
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

/// A hole has the colour of most that fills it. One that nothing fills is marked.
void colour_holes(POLY_BASE& top) {
  for_subtree(top, [](POLY_BASE& node) {
    if (node.area >= 0) return;
    // Sums the area of each colour among the children. With 300 and 250 of colour 2 and 400 of
    // colour 5, colour 2 wins by 550 although the largest child has colour 5.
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
    // When no child has a colour that counts, the largest one's is taken as it is.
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
    // The children are copied before the polygon is handed over; from here on its new parent owns
    // it.
    to.add_child(polygon.release());
  }
}

/// The area behind all others, or a frame around them when there is none, stands for the whole image.
OwnedNodes with_ground(POLY_VECT& frame) {
  OwnedNodes tree;
  if (frame.children.empty()) return tree;
  const ChildColours inside = child_colour_summary(frame);
  POLY_VECT* ground = inside.cover;
  if (ground) {
    // Taken out of the frame first, so that it does not become a child of itself when it adopts
    // the rest.
    frame.children.remove(ground);
    ground->copy_steps(frame);
    ground->set_shape(ShapeFlag::rectangular, true);
  } else {
    ground = new POLY_VECT;
    ground->copy_steps(frame);
    ground->set_color(inside.main_colour);
  }
  // The frame is a local of the caller and ends before the tree does, so the ground must not point
  // to it.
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
  // Tracing gets a copy of the pixels, as `indexed` is const.
  CImage copy = indexed;
  trace_block_contours(PIXELS(&copy), traced, false);
  show_areas(image, "NEW outlines", cpparse_drawrectoutline);

  // Images drawn in few colours skip this pass, so their holes are coloured while small areas
  // still fill them.
  if (origin.is_textual_pdf || !origin.has_palette) remove_small_outlines(image, limits);
  show_areas(image, "remove letter outlines", cpparse_drawrectoutline);
  colour_holes(image);
  if (origin.is_textual_pdf) {
    dissolve_shade_patterns(image, palette);
    // Pruned a second time, as dissolving patterns may leave other areas than before.
    remove_small_outlines(image, limits);
  } else {
    remove_thin_outlines(image, limits);
  }

  POLY_VECT frame;
  frame.set_box({0, 0, indexed.x_size(), indexed.y_size()});
  copy_as_polygons(image, frame);
  for_subtree<POLY_BASE>(frame, [&](POLY_BASE& node) {
    if (&node == &frame) return;
    // The cast holds because everything below the frame was made by `copy_as_polygons`; the frame
    // itself is passed over.
    auto& area = static_cast<POLY_VECT&>(node);
    bool is_rectangle = check_rectangle(area);
    // The trimmed check is a second chance for areas that fail the first, and only when its
    // parameter is set.
    if (!is_rectangle && trim_outline && check_trimmed_rectangle(area, indexed.x_resolution())) {
      is_rectangle = true;
      if (cpparse_drawtrimmedregions == 2) show_areas(area, "check 1", cpparse_drawtrimmedregions);
    }
    area.set_shape(ShapeFlag::rectangular, is_rectangle);
    if (!is_rectangle) show_areas(area, "ccc", cpparse_drawtrimmedregions);
  });
  if (edges) clear_edges_along_rect_regions(frame.children, *edges);
  resolve_holes(frame);
  OwnedNodes areas = with_ground(frame);
  // No areas at all give an empty tree, which has no front to work on.
  if (!areas.empty()) simplify_rectangles(*areas.front(), origin.is_textual_pdf ? &palette : nullptr);
  if (!areas.empty()) show_areas(*areas.front(), "background_outline_tree", cpparse_drawlastoutline);
  dump_outlines("coutline.txt", areas);
  return areas;
}

}  // namespace tevk
