// The reading order of regions, and which of them the later stages get.
#include <vector>

#include "engine/model/region.h"

namespace tevk {
namespace {

/// Regions that share more than half the width of one of them stand below each other, others side by side.
/// Not transitive: regions may stand in a circle.
int compare_places(const POLY_BASE* a, const POLY_BASE* b) {
  const int common_width = a->box.h_overlap(b->box);
  const bool side_by_side = 2 * common_width <= a->box.width() && 2 * common_width <= b->box.width();
  if (!side_by_side && a->box.v_overlap(b->box) < common_width) return a->box.top - b->box.top;
  return a->box.left - b->box.left;
}

/// Brings the regions among the nodes to the front, in reading order unless all of them have their numbers.
std::vector<POLY_REGN*> sort_regions(DLIST<POLY_BASE>& siblings) {
  DLIST<POLY_BASE> regions;
  bool all_numbered = true;
  DLIST_ITERATOR<POLY_BASE> at(siblings);
  at.begin();
  while (*at) {
    if (const POLY_REGN* region = as_region(*at)) {
      all_numbered = all_numbered && region->order_index != -1;
      regions.append_at_end(at.remove());
    } else {
      at.next();
    }
  }
  if (!all_numbered) regions.sort(compare_places);

  std::vector<POLY_REGN*> sorted;
  for (POLY_BASE* region : regions) sorted.push_back(as_region(region));
  siblings.splice_front(regions);
  return sorted;
}

bool is_text_for_itself(const POLY_REGN& region, bool in_table, bool table_aware) {
  if (region.region_type != TEXT_REGN || region.text_hint() == Hint::no) return false;
  return !table_aware || !in_table || region.test_flags(RegionFlag::inverse) || region.table_hint() == Hint::no;
}

bool is_other_content(const POLY_REGN& region, bool in_table) {
  switch (region.region_type) {
    case GRAPHIC_REGN:
    case PICTURE_REGN:
    case NONBOX_REGN:
    case IGNORE_REGN:
      return !in_table && region.graphic_hint() != Hint::no;
    case BOX_REGN:
      return !in_table;
    case TABLE_REGN:
      return region.table_hint() != Hint::no;
    default:
      return region.region_type == CONT_TABLE_REGN;
  }
}

}  // namespace

void POLY_REGN::sort_children_into(DLIST<POLY_BASE>& siblings, ISLIST<POLY_REGN>& text_out,
                                   ISLIST<POLY_REGN>& other_out, bool table_aware) {
  std::vector<POLY_REGN*> open;
  auto open_regions = [&open](DLIST<POLY_BASE>& nodes) {
    std::vector<POLY_REGN*> sorted = sort_regions(nodes);
    open.insert(open.end(), sorted.rbegin(), sorted.rend());
  };
  open_regions(siblings);
  while (!open.empty()) {
    POLY_REGN* region = open.back();
    open.pop_back();
    const bool in_table = find_region_ancestor(region, TABLE_REGN) != nullptr;
    if (is_text_for_itself(*region, in_table, table_aware)) {
      text_out.append_at_end(region);
    } else if (is_other_content(*region, in_table)) {
      other_out.append_at_end(region);
    } else if (region->region_type == TEXT_REGN) {
      region->region_type = CONT_GR_REGN;
    }
    open_regions(region->children);
  }
}

}  // namespace tevk
