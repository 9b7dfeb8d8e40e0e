/*
 * Thins out pages full of specks and retags small outlines with uneven edges. The limit for specks
 * is found by counting outlines by area over the whole tree, and outlines below it are then
 * deleted, except parts of lines. Both public functions walk the tree with a stack of sibling
 * lists instead of recursion.
 */
#include "engine/decomp/outlines/small_outlines.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "engine/decomp/limits.h"
#include "engine/model/outlines/outline_node.h"
#include "engine/run/run_state.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD pixels_for_each_speck{50};
constexpr int kMostSpecks = 55000;
constexpr int kLargestSpeck = 15;  // in pixels

/// The area below which outlines are specks; 0 when the page doesn't have too many of any size.
int speck_limit(const DLIST<POLY_BASE>& tree, I2COORD page_size) {
  std::array<int, kLargestSpeck + 1> counts{};  // by area
  for (const POLY_BASE* root : tree) {
    for_subtree(*root, [&counts](const POLY_BASE& node) {
      const int area = std::abs(node.area);
      if (area <= kLargestSpeck) ++counts[area];
    });
  }
  // From here on each counts those above it too, but for the largest.
  for (int area = kLargestSpeck - 2; area >= 0; --area) counts[area] += counts[area + 1];
  // A page of 1000 by 1000 pixels may have 20000; from 2750000 pixels on, the fixed maximum
  // applies.
  const int most = std::min(page_size.x * page_size.y / pixels_for_each_speck, kMostSpecks);
  // If the sums for areas 0, 1 and 2 are 30000, 24000 and 19000 and `most` is 20000, the limit is
  // 2, so areas 0 and 1 go. If no sum is low enough the limit is 16.
  const auto enough = std::ranges::find_if(counts, [most](int count) { return count < most; });
  return static_cast<int>(enough - counts.begin());
}

}  // namespace

void remove_specks(DLIST<POLY_BASE>& tree, I2COORD page_size) {
  const int limit = speck_limit(tree, page_size);
  if (limit == 0 || run_is_cancelled()) return;
  std::vector<DLIST<POLY_BASE>*> open{&tree};
  while (!open.empty()) {
    DLIST_ITERATOR<POLY_BASE> at(*open.back());
    open.pop_back();
    for (POLY_BASE* node = at.begin(); node;) {
      if (node->kind == POLYT_STEP && std::abs(node->area) < limit && !node->test_flag(NodeFlag::line_part)) {
        delete_poly(at.remove());
        node = *at;
        continue;
      }
      // Children are pushed only once their node has passed the test, so the stack holds no list
      // of a deleted node.
      if (!node->children.empty()) open.push_back(&node->children);
      node = at.next();
    }
  }
}

void tag_small_outlines(DLIST<POLY_BASE>& tree) {
  std::vector<DLIST<POLY_BASE>*> open{&tree};
  while (!open.empty()) {
    const DLIST<POLY_BASE>& siblings = *open.back();
    open.pop_back();
    for (POLY_BASE* node : siblings) {
      // Nothing below a retagged outline is visited.
      if (node->get_tag() == kUnevenEdges && std::max(node->box.width(), node->box.height()) < kSmallOutline) {
        node->set_tag(kMixedEdges);
      } else if (!node->children.empty()) {
        open.push_back(&node->children);
      }
    }
  }
}

}  // namespace tevk
