/*
 * Removes outlines that follow the border of a user's zone made of two or more rectangles, and
 * moves what they hold up to the root. They are sought among the direct children of the tree's
 * first node. The borders of all zones are collected first; then one pass takes them out, so an
 * outline that two zones name is still deleted once. Lifted nodes wait in a list of their own and
 * join the root after that pass, which keeps them out of the list being walked.
 */
#include "engine/pdf/parse/zone_borders.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "engine/model/outlines/chain_outline.h"
#include "host/base/list_moves.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// A rectangle whose points are all on one line.
constexpr bool is_on(I2COORD point, const tagRECT& side) {
  return point.x >= side.left && point.x <= side.right && point.y >= side.top && point.y <= side.bottom;
}

/// The border of a zone whose rectangles stand below each other, as flat rectangles.
std::vector<tagRECT> border_of(const CZone& zone) {
  std::vector<tagRECT> sides;
  const tagRECT* above = nullptr;
  for (const tagRECT& rect : zone.rects()) {
    sides.push_back({rect.left, rect.top, rect.left, rect.bottom});
    sides.push_back({rect.right, rect.top, rect.right, rect.bottom});
    if (!above) {
      sides.push_back({rect.left, rect.top, rect.right, rect.top});
    } else {
      // Between two rectangles the border runs just where their sides differ: left sides at 10 and
      // 30 give a piece from 10 to 30, equal ones a single point.
      sides.push_back({std::min(above->left, rect.left), rect.top, std::max(above->left, rect.left), rect.top});
      sides.push_back({std::min(above->right, rect.right), rect.top, std::max(above->right, rect.right), rect.top});
    }
    above = &rect;
  }
  if (above) sides.push_back({above->left, above->bottom, above->right, above->bottom});
  return sides;
}

bool is_outline_of(const POLY_STEP& outline, const CZone& zone) {
  int64_t area = 0;
  // Rectangles of 100 by 50 and 60 by 40 give 7400. The outline's area can be negative, so its
  // absolute value is compared.
  for (const tagRECT& rect : zone.rects()) area += int64_t{rect.width()} * rect.height();
  return to_rect(outline.box) == zone.bounding_rect() && std::abs(outline.area) == area;
}

bool touches_border(const POLY_STEP& outline, const CZone& zone) {
  const I2BOX& box = outline.box;
  bool meets = false;
  for (const tagRECT& rect : zone.rects()) {
    const I2BOX part = to_box(rect);
    // An outline strictly inside one rectangle can't reach the border, which spares the walk along
    // its steps.
    if (part.left < box.left && part.top < box.top && part.right > box.right && part.bottom > box.bottom) return false;
    meets = meets || part.touches(box);
  }
  if (!meets) return false;
  const std::vector<tagRECT> sides = border_of(zone);
  for (const ChainStep step : outline.steps()) {
    if (std::ranges::any_of(sides, [&](const tagRECT& side) { return is_on({step.x, step.y}, side); })) return true;
  }
  return false;
}

/// Those that stand for a zone: its own outline, or else all pieces of paper along its border.
std::vector<const POLY_BASE*> outlines_of(const CZone& zone, const POLY_BASE& root, int page_colour) {
  std::vector<const POLY_BASE*> pieces;
  for (const POLY_BASE* child : root.children) {
    const POLY_STEP* const outline = as_chain(child);
    if (!outline) continue;
    // The zone's own outline settles it, and the pieces gathered so far are dropped.
    if (is_outline_of(*outline, zone)) return {outline};
    if (outline->get_color() == page_colour && touches_border(*outline, zone)) pieces.push_back(outline);
  }
  return pieces;
}

}  // namespace

void dissolve_zone_outlines(DLIST<POLY_BASE>& tree, const PIXELS& image, int page_colour) {
  const CPage* const page = image.get_cpage();
  if (!page || tree.empty()) return;
  POLY_BASE& root = *tree.front();
  std::vector<const POLY_BASE*> borders;
  for (int i = 0; i < page->UserZoneCount(); ++i) {
    const CZone& zone = page->UserZone(i);
    if (zone.type != WT_AUTO || zone.rects().size() < 2) continue;
    const auto found = outlines_of(zone, root, page_colour);
    borders.insert(borders.end(), found.begin(), found.end());
  }
  DLIST<POLY_BASE> lifted;
  const auto is_border = [&borders](const POLY_BASE& node) { return std::ranges::count(borders, &node) > 0; };
  take_matching(root.children, is_border, [&lifted](POLY_BASE* border) {
    while (POLY_BASE* node = border->children.pop_front()) {
      // A colour hole goes with its border, so its children rise two levels; other nodes rise one.
      if (node->test_flag(NodeFlag::colour_hole)) {
        lifted.splice_back(node->children);
        delete_poly(node);
      } else {
        lifted.append_at_end(node);
      }
    }
    delete_poly(border);
  });
  root.adopt_children(lifted);
}

}  // namespace tevk
