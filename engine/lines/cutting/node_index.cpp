/*
 * Sorts the nodes of several lists once by the middle row of their boxes, so that an outline need
 * only look at those between its top and bottom. The outline itself then decides which of the near
 * ones it encloses, and these leave their lists for the caller's list or become its children.
 */
#include "engine/lines/cutting/node_index.h"

#include <algorithm>

namespace tevk {

NodeIndex::NodeIndex(std::vector<DLIST<POLY_BASE>*> lists) {
  for (DLIST<POLY_BASE>* list : lists) {
    for (POLY_BASE* node : *list) entries_.push_back({node->box.centre().y, node, list});
  }
  std::ranges::stable_sort(entries_, {}, &Entry::row);
}

void NodeIndex::take_enclosed(POLY_BASE& outline, DLIST<POLY_BASE>& out) {
  const auto first = std::ranges::lower_bound(entries_, int{outline.box.top}, {}, &Entry::row);
  const auto last = std::ranges::upper_bound(first, entries_.end(), int{outline.box.bottom}, {}, &Entry::row);
  ISLIST<POLY_BASE> near;
  for (auto entry = first; entry != last; ++entry) {
    if (entry->node && entry->node != &outline && outline.box.contains(entry->node->box.centre())) {
      near.append_at_end(entry->node);
    }
  }
  if (near.empty()) return;
  ISLIST<POLY_BASE> enclosed;
  outline.take_enclosed_slist(near, enclosed);
  if (enclosed.empty()) return;
  std::vector<POLY_BASE*> taken(enclosed.size());
  std::ranges::generate(taken, [&enclosed] { return enclosed.pop_front(); });
  std::ranges::sort(taken);
  // Going through the entries again, not through the sorted pointers, finds each node's list and
  // hands the nodes over by row.
  for (auto entry = first; entry != last; ++entry) {
    if (!entry->node || !std::ranges::binary_search(taken, entry->node)) continue;
    entry->list->remove(entry->node);
    out.append_at_end(entry->node);
    // Keeps later calls from removing the node from a list it has already left.
    entry->node = nullptr;
  }
}

void NodeIndex::give_enclosed(POLY_BASE& outline) {
  DLIST<POLY_BASE> enclosed;
  take_enclosed(outline, enclosed);
  outline.adopt_children(enclosed);
}

}  // namespace tevk
