#pragma once
// What the steps of the PDF page parse ask of the outline tree, and do to it.
#include <cstdint>
#include <vector>

#include "engine/model/regions/region.h"

namespace tevk {

class CZone;

/// The regions of the trees: those that hold others first, siblings in order.
std::vector<POLY_REGN*> regions_of(const DLIST<POLY_BASE>& tree);

/// A region for each piece of a zone.
DLIST<POLY_BASE> outlines_of(const CZone& zone);

/// That of an outline: of 1-bit images ink is 0 and a hole in it 255.
int colour_of(const POLY_BASE& node, int bits_per_pixel);

/// A graphic whose kind nobody has settled yet.
inline bool is_open_graphic(const POLY_BASE& node) {
  const POLY_REGN* region = as_region(&node);
  return region && region->is_graphic() && region->graphic_hint() != Hint::yes;
}
/// Whether it is known what a region holds.
inline bool is_sure_region(const POLY_BASE& node) {
  const POLY_REGN* region = as_region(&node);
  return region && ((region->region_type == TEXT_REGN && region->text_hint() == Hint::yes) ||
                    (region->is_graphic() && region->graphic_hint() == Hint::yes));
}
/// The region around a node when that is a graphic or a picture; else null.
inline POLY_REGN* graphic_ancestor(const POLY_BASE& node) {
  POLY_REGN* around = enclosing_region(node);
  return around && around->is_graphic() ? around : nullptr;
}
inline bool is_region_of(const POLY_BASE* node, REGION_TYPE type) {
  const POLY_REGN* region = as_region(node);
  return region && region->region_type == type;
}

/// How many nodes of a list pass a test.
template <class Test>
int count_nodes(const DLIST<POLY_BASE>& nodes, Test passes) {
  int count = 0;
  for (const POLY_BASE* node : nodes) count += passes(*node);
  return count;
}

inline I2BOX widened(I2BOX box, int by) {
  box.outset(by, by);
  return box;
}
/// The area that two outlines, or an outline and a box, enclose both.
int64_t common_area(const POLY_VECT& a, const POLY_VECT& b);
int64_t common_area(const POLY_BASE& node, const I2BOX& box);

/// A rule line, without members, through the middle of a box that is wider than high.
CLUMP* level_rule(const I2BOX& box);

/// Deletes the node that a walk stands on. Its children go to the end of the list, where the walk reaches them.
void dissolve(DLIST_ITERATOR<POLY_BASE>& at);
/// Deletes a region, in no list, whose contents and rule lines another one takes.
void merge_into_region(POLY_REGN* region, POLY_REGN& into);

/// What may lie around a new region.
enum class Holders { any, no_text };
/// Hangs a region below the deepest one that encloses it, with the regions that lie in it. False: it stays where it is.
bool insert_region_into_tree(POLY_BASE& node, POLY_REGN& region, Holders holders);
/// The same for the first tree that takes it; null, and the region is gone, when none does.
POLY_REGN* place_region(DLIST<POLY_BASE>& tree, POLY_REGN* region, Holders holders);

}  // namespace tevk
