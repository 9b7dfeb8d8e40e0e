// The reading order of regions, and which of them the later stages get.
#include <algorithm>
#include <utility>
#include <vector>

#include "engine/model/region.h"

namespace tevk {
namespace {

/// Regions stand below each other when they share enough of their width: half of it when they are also beside each
/// other, little when one ends before the other begins, as headlines do that reach over several columns.
bool stands_above(const I2BOX& a, const I2BOX& b) {
  constexpr int kSharedWhenApart = 8;
  const int common_width = a.h_overlap(b), narrower = std::min(a.width(), b.width());
  if (a.bottom <= b.top) return kSharedWhenApart * common_width > narrower;
  return 2 * common_width > narrower && a.v_overlap(b) < common_width && a.top < b.top;
}

/// The place of each region. What has nothing beside it and stands over no column, as a page number between two of
/// them, reaches over the whole page.
std::vector<I2BOX> places_of(const std::vector<POLY_REGN*>& regions) {
  const auto is_beside_others = [&regions](const POLY_REGN* region) {
    return std::ranges::any_of(
        regions, [region](const POLY_REGN* other) { return other != region && other->box.v_overlap(region->box) > 0; });
  };
  I2BOX page;
  std::vector<const POLY_REGN*> in_columns;
  for (const POLY_REGN* region : regions) {
    page |= region->box;
    if (is_beside_others(region)) in_columns.push_back(region);
  }
  std::vector<I2BOX> places;
  for (const POLY_REGN* region : regions) {
    I2BOX& place = places.emplace_back(region->box);
    const bool is_in_column =
        std::ranges::any_of(in_columns, [&place](const POLY_REGN* column) { return column->box.h_overlap(place) > 0; });
    if (!is_in_column) place = I2BOX(page.left, place.top, page.right, place.bottom);
  }
  return places;
}

/// Again and again the leftmost region that no other one still stands above. Sorting by comparing two at a time would
/// run in circles: a footer stands left of the headline, which stands above the column, which stands above the footer.
std::vector<POLY_REGN*> in_reading_order(std::vector<POLY_REGN*> regions) {
  const std::vector<I2BOX> places = places_of(regions);
  std::vector<int> count_above(regions.size());
  for (std::size_t i = 0; i < regions.size(); ++i) {
    for (const I2BOX& other : places) count_above[i] += stands_above(other, places[i]);
  }
  std::vector<POLY_REGN*> sorted;
  while (sorted.size() < regions.size()) {
    std::size_t next = regions.size();
    for (std::size_t i = 0; i < regions.size(); ++i) {
      if (!regions[i] || count_above[i] > 0) continue;
      if (next == regions.size() || places[i].left < places[next].left) next = i;
    }
    sorted.push_back(std::exchange(regions[next], nullptr));
    for (std::size_t i = 0; i < regions.size(); ++i) count_above[i] -= stands_above(places[next], places[i]);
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
