#pragma once
#include <vector>

#include "engine/model/outlines/outline_node.h"

namespace tevk {

/// Nodes by their place, for many outlines that each look for what lies inside them.
class NodeIndex {
 public:
  /// The lists must stay, and lose these nodes only through the index.
  explicit NodeIndex(std::vector<DLIST<POLY_BASE>*> lists);

  /// Moves the nodes inside an outline out of their lists.
  void take_enclosed(POLY_BASE& outline, DLIST<POLY_BASE>& out);
  /// Moves them under the outline.
  void give_enclosed(POLY_BASE& outline);

 private:
  struct Entry {
    int row;          // the middle of the node's box
    POLY_BASE* node;  // null once it was taken
    DLIST<POLY_BASE>* list;
  };
  std::vector<Entry> entries_;  // by row
};

}  // namespace tevk
