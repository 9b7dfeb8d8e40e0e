/*
 * Shared helpers that query the outline tree, measure what shapes have in common, and add or
 * remove regions. A new region goes down the tree to the deepest region that holds it, and there
 * takes over the siblings that lie in it. Areas are signed, so comparisons use their absolute
 * value in 64 bits, which leaves room for the factors. Functions that take regions out expect the
 * caller to have unlinked them, unless they are given the iterator.
 */
#include "engine/pdf/parse/outline_regions.h"

#include <algorithm>
#include <cstdlib>

#include "host/base/list_moves.h"
#include "host/page/zone.h"

namespace tevk {
namespace {

/// Outlines that enclose the region all the same when their boxes don't quite.
constexpr int kReach = 7;  // pixels

// The node itself counts as well as the regions around it.
bool stands_in_text(const POLY_BASE& node) {
  return is_region_of(&node, TEXT_REGN) || find_region_ancestor(&node, TEXT_REGN);
}

/// All but a twentieth, or a fringe of some pixels.
bool holds(const POLY_REGN& holder, const POLY_REGN& region) {
  // A region of 200 by 10 has an area of 2000. Either 1900 must be shared, or 2000 - 4 * 200 =
  // 1200, so that a flat region isn't turned away for a few rows of pixels.
  constexpr int kFringe = 4;  // pixels
  const int64_t area = std::abs(region.area), common = common_area(holder, region);
  return 20 * common >= 19 * area || common >= area - kFringe * region.box.width();
}

/// The regions beside a new one that lie in it.
void take_enclosed_regions(POLY_REGN& region, Holders holders) {
  constexpr int kFringe = 4;  // pixels
  const I2BOX around = widened(region.box, kFringe);
  const auto is_enclosed = [&](const POLY_BASE& node) {
    const POLY_REGN* other = as_region(&node);
    if (!other || other == &region || !around.contains(other->box)) return false;
    if (holders == Holders::no_text && other->region_type == TEXT_REGN) return false;
    return 20 * common_area(region, *other) > 19 * int64_t{std::abs(other->area)};
  };
  DLIST<POLY_BASE> enclosed;
  take_matching(region.parent->children, is_enclosed, [&](POLY_BASE* node) { enclosed.append_at_end(node); });
  region.adopt_children(enclosed);
}

}  // namespace

std::vector<POLY_REGN*> regions_of(const DLIST<POLY_BASE>& tree) {
  std::vector<POLY_REGN*> regions;
  for (POLY_BASE* root : tree) {
    for_subtree(*root, [&regions](POLY_BASE& node) {
      if (POLY_REGN* region = as_region(&node)) regions.push_back(region);
    });
  }
  return regions;
}

DLIST<POLY_BASE> outlines_of(const CZone& zone) {
  std::vector<I2BOX> boxes;
  for (const tagRECT& rect : zone.rects()) boxes.push_back(to_box(rect));
  return boxes_to_union_outline(boxes);
}

int colour_of(const POLY_BASE& node, int bits_per_pixel) {
  constexpr int kInk = 0, kPaper = 255;
  if (bits_per_pixel > 1) return node.get_color();
  return node.test_flag(NodeFlag::hole) ? kPaper : kInk;
}

int64_t common_area(const POLY_VECT& a, const POLY_VECT& b) {
  // Boxes that don't meet settle the matter without the costlier comparison of the outlines.
  return a.box.overlaps(b.box) ? std::abs(a.overlaps(b)) : 0;
}

int64_t common_area(const POLY_BASE& node, const I2BOX& box) {
  return node.box.overlaps(box) ? std::abs(node.box_overlap_area(box)) : 0;
}

// The caller owns the new rule. Its ends lie at half the height of the box, and the height becomes
// the thickness.
CLUMP* level_rule(const I2BOX& box) {
  const float middle = static_cast<float>(box.centre().y);
  CLUMP* const rule = new CLUMP;
  rule->kind = ClumpKind::row;
  rule->box = box;
  rule->end_a = F4COORD(box.left, middle);
  rule->end_b = F4COORD(box.right, middle);
  rule->thickness = static_cast<float>(box.height());
  rule->length = static_cast<float>(box.width());
  return rule;
}

// The node must have a parent, and the walk must be on the children of that parent for it to reach
// the ones moved up.
void dissolve(DLIST_ITERATOR<POLY_BASE>& at) {
  POLY_BASE* const node = *at;
  node->parent->adopt_children(node->children);
  delete_poly(at.remove());
}

void merge_into_region(POLY_REGN* region, POLY_REGN& into) {
  into.adopt_children(region->children);
  into.rule_lines.splice_back(region->rule_lines);
  delete_poly(region);
}

// Children are tried before the node itself, which makes the deepest fitting region win. A node
// whose box, widened by 7 pixels, doesn't contain the region ends the search in its branch.
// Outlines are passed through but can't hold the region themselves.
bool insert_region_into_tree(POLY_BASE& node, POLY_REGN& region, Holders holders) {
  if (!node.box.overlaps(region.box) || !widened(node.box, kReach).contains(region.box)) return false;
  for (POLY_BASE* child : node.children) {
    if (insert_region_into_tree(*child, region, holders)) return true;
  }
  const POLY_REGN* holder = as_region(&node);
  if (!holder || !holds(*holder, region)) return false;
  if (holders == Holders::no_text && stands_in_text(node)) return false;
  // This has to come before the siblings are taken, as it gives the region its parent.
  node.add_child(&region);
  take_enclosed_regions(region, holders);
  return true;
}

// Takes ownership of the region: it ends up in a tree or is deleted, so after null the caller's
// pointer is dead.
POLY_REGN* place_region(DLIST<POLY_BASE>& tree, POLY_REGN* region, Holders holders) {
  for (POLY_BASE* root : tree) {
    if (insert_region_into_tree(*root, *region, holders)) return region;
  }
  delete_poly(region);
  return nullptr;
}

}  // namespace tevk
