#pragma once
// The children of a node by the centres of their boxes, for searches that would otherwise walk along all of them.
#include <vector>

#include "engine/model/outlines/list_places.h"
#include "engine/model/outlines/outline_node.h"

namespace tevk {

class ChildPlaces {
 public:
  explicit ChildPlaces(const POLY_BASE& parent) : places_(parent.box, parent.children.size()) {
    for (POLY_BASE* child : parent.children) add_back(child);
  }

  std::vector<POLY_BASE*> find_in(const I2BOX& box) {
    std::vector<POLY_BASE*> found;
    for (const auto [order, number] : places_.find_in(box)) found.push_back(places_[number].item);
    return found;
  }
  void add_back(POLY_BASE* child) { places_.add_back(child, child->box.centre()); }
  void add_front(const DLIST<POLY_BASE>& nodes) {
    for (POLY_BASE* node = nodes.back(); node; node = nodes.previous_of(node)) {
      places_.add_front(node, node->box.centre());
    }
  }
  void remove(const DLIST<POLY_BASE>& nodes) {
    for (const POLY_BASE* node : nodes) places_.remove(node, node->box.centre());
  }
  /// Puts a child into the place of another one, or of itself, that was filed with this centre.
  void replace(const POLY_BASE* child, I2COORD centre, POLY_BASE* by) {
    places_.replace(child, centre, by, by->box.centre());
  }

 private:
  LIST_PLACES<POLY_BASE> places_;
};

}  // namespace tevk
