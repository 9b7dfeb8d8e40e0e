#pragma once
// Walks that change an outline tree on their way.
#include <vector>

#include "engine/model/outlines/outline_node.h"

namespace tevk {

/// What becomes of a node.
enum class NodeFate {
  keep,
  remove,    // with all below it
  dissolve,  // its children take its place
};

/// Removes the node that the walk stands on; its children take its place. Answers the node behind it.
inline POLY_BASE* dissolve_node(DLIST_ITERATOR<POLY_BASE>& at) {
  POLY_BASE* node = *at;
  for (POLY_BASE* child : node->children) child->parent = node->parent;
  at.splice_before(node->children);
  at.remove();
  delete_poly(node);
  return *at;
}

/// Asks for everything below a node, children before their parents.
template <class Decide>
void decide_upwards(POLY_BASE& above, const Decide& decide) {
  DLIST_ITERATOR<POLY_BASE> at(above.children);
  for (POLY_BASE* node = at.begin(); node;) {
    decide_upwards(*node, decide);
    switch (decide(*node)) {
      case NodeFate::keep:
        node = at.next();
        break;
      case NodeFate::remove:
        delete_poly(at.remove());
        node = *at;
        break;
      case NodeFate::dissolve:
        node = dissolve_node(at);
        break;
    }
  }
}

/// Removes everything below a node that isn't worth keeping, with all in it.
template <class IsKept>
void prune_tree(POLY_BASE& top, const IsKept& is_kept) {
  std::vector<POLY_BASE*> open{&top};
  while (!open.empty()) {
    DLIST_ITERATOR<POLY_BASE> at(open.back()->children);
    open.pop_back();
    for (POLY_BASE* node = at.begin(); node;) {
      if (is_kept(*node)) {
        open.push_back(node);
        node = at.next();
      } else {
        delete_poly(at.remove());
        node = *at;
      }
    }
  }
}

}  // namespace tevk
