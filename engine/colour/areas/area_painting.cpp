/*
 * Turns outlines back into pixels in two ways. Filling writes colours row by row, parents before
 * children, so that inner areas cover outer ones. Counting marks where edges cross each row and
 * then sums along the rows, which gives the depth of every pixel in one pass.
 */
#include "engine/colour/areas/area_painting.h"

#include <algorithm>
#include <numeric>

#include "engine/model/outlines/chain_outline.h"

namespace tevk {

void fill_outline_colour(const POLY_VECT& area, CImage& image, bool of_parent) {
  // An area without a parent is filled with colour 0 when its parent's is asked for.
  const int colour = !of_parent ? area.get_color() : area.parent ? area.parent->get_color() : 0;
  POLY_SCAN scan(area);
  for (int y = std::max<int>(area.box.top, 0); y < std::min<int>(area.box.bottom, image.y_size()); ++y) {
    const std::span<const int16_t> sides = scan.row_spans(y);
    for (std::size_t i = 0; i + 1 < sides.size(); i += 2) {
      const int left = std::clamp<int>(sides[i], 0, image.x_size());
      // Clamped from `left` upwards, so a span outside the image becomes empty and never runs
      // backwards.
      const int right = std::clamp<int>(sides[i + 1], left, image.x_size());
      std::fill(image.row(y) + left, image.row(y) + right, static_cast<uint8_t>(colour));
    }
  }
}

void paint_outline_tree(const DLIST<POLY_BASE>& nodes, CImage& image) {
  for (const POLY_BASE* node : nodes) {
    if (const POLY_STEP* chain = as_chain(node)) {
      POLY_VECT area;
      outline_to_region_polygon(area, *chain, 1);
      area.set_color(chain->get_color());
      fill_outline_colour(area, image);
    } else {
      fill_outline_colour(static_cast<const POLY_VECT&>(*node), image);
    }
    paint_outline_tree(node->children, image);
  }
}

void mark_outline_edges(const POLY_VECT& area, CImage& image) {
  for (const VectorEdge edge : area.edges()) {
    for (int y = std::max(edge.top(), 0); y < std::min(edge.bottom(), image.y_size()); ++y) {
      // An edge left of the image counts at column 0, or the sums of the row would miss it. One
      // beyond the right side can be dropped, as no pixel follows it.
      const int x = std::max(edge.x + edge.dx * (y - edge.y) / edge.dy, 0);
      if (x < image.x_size()) image.row(y)[x] += edge.dy > 0 ? 1 : -1;
    }
  }
}

void rasterise_outline_tree(const DLIST<POLY_BASE>& areas, CImage& image) {
  image.ClearRect();
  for (const POLY_BASE* top : areas) {
    for_subtree(*top, [&image](const POLY_BASE& node) {
      if (!as_chain(&node)) mark_outline_edges(static_cast<const POLY_VECT&>(node), image);
    });
  }
  for (int y = 0; y < image.y_size(); ++y) {
    uint8_t* const row = image.row(y);
    // Taking 1 off a 0 leaves 255, and the sum wraps back: marks 0, 1, 0, 255 become 0, 1, 1, 0.
    std::partial_sum(row, row + image.x_size(), row, [](uint8_t a, uint8_t b) { return static_cast<uint8_t>(a + b); });
  }
}

}  // namespace tevk
