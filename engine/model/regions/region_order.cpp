// The reading order of regions, and which of them the later stages get.
#include "engine/model/regions/region_order.h"

#include <algorithm>
#include <vector>

#include "engine/model/regions/order/reading_order.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

constexpr std::size_t kMostRead = 3000;  // regions; more are specks, which nobody reads in columns

/// Brings the regions among the nodes to the front, in reading order unless all of them have their numbers.
std::vector<POLY_REGN*> sort_regions(DLIST<POLY_BASE>& siblings, const DLIST<CLUMP>& rules, double skew) {
  std::vector<POLY_REGN*> regions;
  // The numbers are only compared with -1, never sorted by: a fully numbered list keeps its
  // present order, while a single region without a number has all of them ordered anew.
  bool all_numbered = true;
  DLIST_ITERATOR<POLY_BASE> at(siblings);
  at.begin();
  while (*at) {
    if (POLY_REGN* region = as_region(*at)) {
      all_numbered = all_numbered && region->order_index != -1;
      regions.push_back(region);
      // Removing already brings the iterator to the following node, so only the other branch steps
      // on.
      at.remove();
    } else {
      at.next();
    }
  }
  if (!all_numbered && regions.size() > kMostRead) {
    std::ranges::stable_sort(regions, {}, [](const POLY_REGN* region) { return region->box.top; });
  } else if (!all_numbered && regions.size() > 1) {
    regions = in_reading_order(ReaderView(regions, rules, skew));
  }

  // Regions go back in front of the remaining nodes, so the siblings' own order changes as well as
  // the returned one.
  DLIST<POLY_BASE> nodes;
  for (POLY_REGN* region : regions) nodes.append_at_end(region);
  siblings.splice_front(nodes);
  return regions;
}

bool is_text_for_itself(const POLY_REGN& region, bool in_table, bool table_aware) {
  if (region.region_type != TEXT_REGN || region.text_hint() == Hint::no) return false;
  // When tables are respected, text inside one is left to the table, unless it is inverse or its
  // table hint is no.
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
      // CONT_TABLE_REGN counts even inside a table and whatever its hints; the other types that
      // get here never do.
      return region.region_type == CONT_TABLE_REGN;
  }
}

}  // namespace

void collect_in_reading_order(DLIST<POLY_BASE>& siblings, ISLIST<POLY_REGN>& text_out, ISLIST<POLY_REGN>& other_out,
                              bool table_aware, double skew) {
  std::vector<POLY_REGN*> open;
  auto open_regions = [&open, skew](DLIST<POLY_BASE>& nodes, const DLIST<CLUMP>& rules) {
    std::vector<POLY_REGN*> sorted = sort_regions(nodes, rules, skew);
    // Pushed in reverse, so the first region is on top. With A and B as siblings and a child C in
    // A, the order is A, C, B: children come before the next sibling.
    open.insert(open.end(), sorted.rbegin(), sorted.rend());
  };
  open_regions(siblings, {});
  while (!open.empty()) {
    POLY_REGN* region = open.back();
    open.pop_back();
    // Looks through all levels above, so text nested deeper in a table counts as inside it too.
    const bool in_table = find_region_ancestor(region, TABLE_REGN) != nullptr;
    if (is_text_for_itself(*region, in_table, table_aware)) {
      text_out.append_at_end(region);
    } else if (is_other_content(*region, in_table)) {
      other_out.append_at_end(region);
    } else if (region->region_type == TEXT_REGN) {
      // Text that neither list takes, because of its hint or its table, becomes a container and
      // stays in the tree.
      region->region_type = CONT_GR_REGN;
    }
    // Done for regions in neither list too, as containers may hold text. The region's own rule
    // lines serve in ordering its children.
    open_regions(region->children, region->rule_lines);
  }
}

void POLY_REGN::sort_children_into(DLIST<POLY_BASE>& siblings, ISLIST<POLY_REGN>& text_out,
                                   ISLIST<POLY_REGN>& other_out, bool table_aware) {
  collect_in_reading_order(siblings, text_out, other_out, table_aware, 0);
}

}  // namespace tevk
