/*
 * Keeps three things in step when a region moves or goes: the tree of nodes, the page's two region
 * lists, and the pointers that regions hold to each other. A region without a parent stands in the
 * page's tree or among its margins, which siblings_of() finds out. destroy_region() clears lists
 * and pointers first, then unlinks and frees the whole subtree. dissolve_region() lifts the
 * children out and leaves the rest to it.
 */
#include "engine/blocking/region_tree.h"

#include <algorithm>
#include <vector>

#include "engine/blocking/blocking_page.h"
#include "engine/model/regions/region.h"
#include "host/base/list_moves.h"

namespace tevk {
namespace {

using Regions = std::vector<const POLY_REGN*>;

void forget(const Regions& gone, ISLIST<POLY_REGN>& regions) {
  const auto is_gone = [&gone](const POLY_REGN* region) { return std::ranges::find(gone, region) != gone.end(); };
  ISLIST_ITERATOR<POLY_REGN> at(regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    if (is_gone(region)) {
      // Merely unlinked here; destroy_region() frees the regions later.
      at.remove();
      continue;
    }
    // A region that stays may point to one from the other list, so both lists have to be passed
    // through with the same set.
    if (region->enclosing_graphic && is_gone(region->enclosing_graphic)) region->enclosing_graphic = nullptr;
    if (region->right_neighbour && is_gone(region->right_neighbour)) region->right_neighbour = nullptr;
    at.next();
  }
}

}  // namespace

DLIST<POLY_BASE>& siblings_of(BlockingPage& page, const POLY_REGN& region) {
  if (region.parent) return region.parent->children;
  // Margins have no parent either, so they are told apart by a search. What isn't found there is
  // taken to be in the tree.
  for (const POLY_BASE* column : page.margins) {
    if (column == &region) return page.margins;
  }
  return page.tree;
}

bool lies_in(const POLY_BASE& node, const POLY_BASE& holder) {
  const POLY_BASE* above = &node;
  while (above && above != &holder) above = above->parent;
  return above != nullptr;
}

void move_region(BlockingPage& page, POLY_REGN& region, POLY_BASE* parent) {
  // Comes before the new parent is set, because siblings_of() goes by the parent. Without a new
  // parent the region ends up in the page's tree, even if it came from the margins.
  siblings_of(page, region).remove(&region);
  region.parent = parent;
  (parent ? parent->children : page.tree).append_at_end(&region);
}

void move_nodes(std::span<POLY_BASE* const> nodes, POLY_BASE& parent) {
  for (POLY_BASE* node : nodes) {
    node->parent->children.remove(node);
    parent.add_child(node);
  }
}

void destroy_region(BlockingPage& page, POLY_REGN* region) {
  Regions gone;
  // Regions nested at any depth are freed too, so they are collected while the subtree is whole.
  for_subtree<const POLY_BASE>(*region, [&gone](const POLY_BASE& node) {
    if (const POLY_REGN* inner = as_region(&node)) gone.push_back(inner);
  });
  forget(gone, page.text_regions);
  forget(gone, page.other_regions);
  siblings_of(page, *region).remove(region);
  delete_poly(region);
}

void dissolve_region(BlockingPage& page, POLY_REGN* region) {
  // The children must leave before destroy_region() runs, or they would be freed and their regions
  // struck from the lists. They go to the end of the siblings, not to the region's old place.
  for (POLY_BASE* child : region->children) child->parent = region->parent;
  siblings_of(page, *region).splice_back(region->children);
  destroy_region(page, region);
}

void remove_empty_region(POLY_REGN* region, DLIST<POLY_BASE>& tree) {
  DLIST<POLY_BASE>& siblings = region->parent ? region->parent->children : tree;
  const auto is_region = [](const POLY_BASE& node) { return as_region(&node) != nullptr; };
  // Only regions move up; other nodes stay behind and are freed with the region.
  take_matching(region->children, is_region, [&](POLY_BASE* inner) {
    inner->parent = region->parent;
    siblings.append_at_end(inner);
  });
  siblings.remove(region);
  delete_poly(region);
}

void mark_if_crowded(POLY_REGN& region) {
  constexpr int kMostNodes = 50000;
  // A region with exactly 50000 nodes isn't marked, and a mark set earlier is never cleared here.
  if (count_outline_nodes(region.children) > kMostNodes) region.set_flags(RegionFlag::crowded, true);
}

}  // namespace tevk
