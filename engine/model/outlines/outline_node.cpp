/*
 * Keeps the tree of outline nodes consistent and measures it. A parent owns its children: deleting
 * it deletes all below. Adding children sets their parent, widens the boxes of all ancestors and
 * raises depths on the way up, so later steps can rely on both. The sums walk the same tree, over
 * whole subtrees or direct children.
 */
#include "engine/model/outlines/outline_node.h"

#include <cmath>
#include <cstdlib>

#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kPlainZero = 256;  // a stored 0 or 1 that isn't a colour
constexpr int kPlainOne = 257;

/// Of a node and everything below it.
int sum_of(const POLY_BASE& node, int (POLY_BASE::*measure)() const) {
  int sum = (node.*measure)();
  // Most have no more than holes, for which no walk needs be set up.
  for (const POLY_BASE* child : node.children) {
    if (child->children.empty()) {
      sum += (child->*measure)();
    } else {
      for_subtree<const POLY_BASE>(*child, [&](const POLY_BASE& below) { sum += (below.*measure)(); });
    }
  }
  return sum;
}

/// Raises the depths from the node up until one is high enough already.
void raise_depths(POLY_BASE* node, int depth) {
  constexpr int kDeepest = 255;
  // The climb may stop early because the nodes above one that is deep enough are deeper still, or
  // at the cap. If a child of depth 2 joins a node of depth 1 whose parent has 5, the node becomes
  // 3 and the parent stays.
  for (; node && node->depth < std::min(depth, kDeepest); node = node->parent, ++depth) {
    node->depth = static_cast<uint8_t>(std::min(depth, kDeepest));
  }
}

}  // namespace

// Under `delete_poly_list` the children have already moved to its list, so this finds nothing left
// to delete.
POLY_BASE::~POLY_BASE() { delete_poly_list(children); }

int count_outline_nodes(const DLIST<POLY_BASE>& nodes) {
  int count = 0;
  for (const POLY_BASE* top : nodes) for_subtree(*top, [&count](const POLY_BASE&) { ++count; });
  return count;
}

void delete_poly_list(DLIST<POLY_BASE>& list) {
  // The children join the list before their parent goes, so that deep nesting takes no stack.
  while (POLY_BASE* node = list.pop_front()) {
    list.splice_front(node->children);
    delete node;
  }
}

int POLY_BASE::get_color() const {
  if (test_flag(NodeFlag::coloured) || color_ > 1) return color_;
  return color_ == 1 ? kPlainOne : kPlainZero;
}

void POLY_BASE::set_color(int color) {
  if (color < 0 || color > kPlainOne) return;
  set_flag(NodeFlag::coloured, color < kPlainZero);
  // The cast keeps the low byte, so 256 is stored as 0 and 257 as 1. The cleared flag tells them
  // from the colours 0 and 1 when `get_color` reads them back.
  color_ = static_cast<uint8_t>(color);
}

void POLY_BASE::widen_ancestors() {
  for (POLY_BASE* above = parent; above; above = above->parent) above->box |= box;
}

void POLY_BASE::add_child(POLY_BASE* child) {
  children.append_at_end(child);
  child->parent = this;
  // The node's own box must grow first, as `widen_ancestors` passes it on upwards.
  box |= child->box;
  widen_ancestors();
  raise_depths(this, child->depth + 1);
}

// The nodes are read before the splice moves them out of `list`. An empty list leaves `lifted` at
// 0, which raises no depth.
void POLY_BASE::adopt_children(DLIST<POLY_BASE>& list) {
  int lifted = 0;
  for (POLY_BASE* node : list) {
    box |= node->box;
    node->parent = this;
    lifted = std::max(lifted, node->depth + 1);
  }
  widen_ancestors();
  children.splice_back(list);
  raise_depths(this, lifted);
}

// The boxes of ancestors aren't adjusted.
void POLY_BASE::translate(I2COORD offset) {
  for_subtree<POLY_BASE>(*this, [offset](POLY_BASE& node) {
    node.start += offset;
    node.box.translate(offset);
  });
}

// The node isn't taken out of its parent's list here, and its start, box and colour stay.
void POLY_BASE::reset_node() {
  delete_poly_list(children);
  parent = nullptr;
  flags_ = {};
  depth = 0;
}

void POLY_BASE::rotate_frame(Turn turn, I2COORD extent) {
  start = turn == Turn::Right ? start.rotate_right(extent) : start.rotate_left(extent);
  box = turn == Turn::Right ? box.rotate_right(extent) : box.rotate_left(extent);
}

void POLY_BASE::rotate_children(Turn turn, I2COORD extent) {
  for (POLY_BASE* child : children) {
    for_subtree<POLY_BASE>(*child, [=](POLY_BASE& node) { node.rotate(turn, extent, false); });
  }
}

int POLY_BASE::perimeter_sum() const { return sum_of(*this, &POLY_BASE::perimeter); }

int POLY_BASE::area_sum() const { return sum_of(*this, &POLY_BASE::counted_area); }

int POLY_BASE::area_with_holes_above(int area_threshold) const {
  int sum = area;
  for (const POLY_BASE* child : children) {
    // Areas are added with their sign. An area of 100 with children of -20 and -3 gives 80 at a
    // threshold of 5; a child exactly at the threshold is left out.
    if (std::abs(child->area) > area_threshold) sum += child->area;
  }
  return sum;
}

float POLY_BASE::weighted_perimeter(int area_threshold) const {
  int sum = 0;
  std::size_t count = 0;
  for (const POLY_BASE* child : children) {
    if (std::abs(child->area) <= area_threshold) continue;
    sum += child->perimeter();
    ++count;
  }
  // Many children weigh less than their full perimeters: four of 10 add 40 / 2 = 20.
  return static_cast<float>(perimeter()) + divided_by_root(sum, count);
}

float POLY_BASE::divided_by_root(int sum, std::size_t count) {
  if (count == 0) return 0;
  if (count < sqrt_tab.size()) return static_cast<float>(sum) / static_cast<float>(sqrt_tab[count]);
  return static_cast<float>(sum / std::sqrt(static_cast<double>(count)));
}

// The sign of an area doesn't matter: -50 comes before 20.
int compare_area_desc(const POLY_BASE* a, const POLY_BASE* b) { return std::abs(b->area) - std::abs(a->area); }

}  // namespace tevk
