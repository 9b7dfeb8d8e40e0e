// The reading order of regions, and which of them the later stages get.
#include <utility>
#include <vector>

#include "engine/model/region.h"

namespace tevk {
namespace {

/// Regions that share more than half the width of one of them stand below each other, others side by side.
bool stands_above(const I2BOX& a, const I2BOX& b) {
  const int common_width = a.h_overlap(b);
  const bool side_by_side = 2 * common_width <= a.width() && 2 * common_width <= b.width();
  return !side_by_side && a.v_overlap(b) < common_width && a.top < b.top;
}

/// Again and again the leftmost region that no other one still stands above. Sorting by comparing two at a time would
/// run in circles: a footer stands left of the headline, which stands above the column, which stands above the footer.
std::vector<POLY_REGN*> in_reading_order(std::vector<POLY_REGN*> regions) {
  std::vector<int> count_above(regions.size());
  for (std::size_t i = 0; i < regions.size(); ++i) {
    for (const POLY_REGN* other : regions) count_above[i] += stands_above(other->box, regions[i]->box);
  }
  std::vector<POLY_REGN*> sorted;
  while (sorted.size() < regions.size()) {
    std::size_t next = regions.size();
    for (std::size_t i = 0; i < regions.size(); ++i) {
      if (!regions[i] || count_above[i] > 0) continue;
      if (next == regions.size() || regions[i]->box.left < regions[next]->box.left) next = i;
    }
    const POLY_REGN* placed = sorted.emplace_back(std::exchange(regions[next], nullptr));
    for (std::size_t i = 0; i < regions.size(); ++i) {
      if (regions[i]) count_above[i] -= stands_above(placed->box, regions[i]->box);
    }
  }
  return sorted;
}

/// Brings the regions among the nodes to the front, in reading order unless all of them have their numbers.
std::vector<POLY_REGN*> sort_regions(DLIST<POLY_BASE>& siblings) {
  std::vector<POLY_REGN*> regions;
  bool all_numbered = true;
  DLIST_ITERATOR<POLY_BASE> at(siblings);
  at.begin();
  while (*at) {
    if (POLY_REGN* region = as_region(*at)) {
      all_numbered = all_numbered && region->order_index != -1;
      regions.push_back(region);
      at.remove();
    } else {
      at.next();
    }
  }
  if (!all_numbered) regions = in_reading_order(std::move(regions));

  DLIST<POLY_BASE> nodes;
  for (POLY_REGN* region : regions) nodes.append_at_end(region);
  siblings.splice_front(nodes);
  return regions;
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
