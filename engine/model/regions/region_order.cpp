// The reading order of regions, and which of them the later stages get.
#include "engine/model/regions/region_order.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <span>
#include <utility>
#include <vector>

#include "engine/model/regions/region.h"

namespace tevk {
namespace {

constexpr std::size_t kMostRead = 3000;  // regions; more are specks, which nobody reads in columns

/// Regions stand below each other when they share enough of their width: half of it when they are also beside each
/// other, little when one ends before the other begins, as headlines do that reach over several columns.
bool stands_above(const I2BOX& a, const I2BOX& b) {
  constexpr int kSharedWhenApart = 8;
  const int common_width = a.h_overlap(b), narrower = std::min(a.width(), b.width());
  if (a.bottom <= b.top) return kSharedWhenApart * common_width > narrower;
  return 2 * common_width > narrower && a.v_overlap(b) < common_width && a.top < b.top;
}

/// Widens what has nothing beside it and stands over no column, as a page number between two of them, to the page.
void widen_lone_places(std::vector<I2BOX>& places) {
  I2BOX page;
  std::vector<I2BOX> columns;
  for (const I2BOX& place : places) {
    page |= place;
    const auto is_beside = [&place](const I2BOX& other) { return &other != &place && other.v_overlap(place) > 0; };
    if (std::ranges::any_of(places, is_beside)) columns.push_back(place);
  }
  for (I2BOX& place : places) {
    const auto shares_column = [&place](const I2BOX& column) { return column.h_overlap(place) > 0; };
    if (std::ranges::none_of(columns, shares_column)) place = I2BOX(page.left, place.top, page.right, place.bottom);
  }
}

/// A table is read row by row, but not when its cells are high: then they are sheets or columns in frames.
bool has_rows(const std::vector<POLY_REGN*>& cells) {
  const auto low =
      std::ranges::count_if(cells, [](const POLY_REGN* cell) { return cell->box.height() < cell->box.width(); });
  return 2 * static_cast<std::size_t>(low) > cells.size();
}

/// Whether a column that passes a level rule on the right goes on with the text above the rule: then that stands in at
/// least two columns of the same width. What stands below the rule, as an advertisement does, is read later.
bool goes_on_beside(const I2BOX& rule, const I2BOX& column, std::span<const I2BOX> regions) {
  constexpr int kColumnsAbove = 2;
  if (column.left < rule.right || column.top >= rule.top || column.bottom <= rule.bottom) return false;
  const auto is_like_column = [&](const I2BOX& other) {
    const bool has_same_width = 10 * std::abs(other.width() - column.width()) < column.width();
    return has_same_width && other.bottom <= rule.bottom && 2 * other.h_overlap(rule) > other.width() &&
           2 * other.v_overlap(column) > other.height() && other.height() > column.width() / 2;
  };
  return std::ranges::count_if(regions, is_like_column) >= kColumnsAbove;
}

/// Where a box that lies askew would stand on a level page: what leans isn't as high as the box around it.
I2BOX level_box(const I2BOX& box, double skew) {
  if (skew == 0) return box;
  const double lean = std::abs(skew), square = 1 - lean * lean;
  const double x = (box.left + box.right) / 2.0, y = (box.top + box.bottom) / 2.0;
  const double width = std::max((box.width() - lean * box.height()) / square, 1.0);
  const double height = std::max((box.height() - lean * box.width()) / square, 1.0);
  const double level_x = x + skew * y, level_y = y - skew * x;
  return {static_cast<int>(level_x - width / 2), static_cast<int>(level_y - height / 2),
          static_cast<int>(level_x + width / 2), static_cast<int>(level_y + height / 2)};
}

/// Again and again the leftmost region that no other one still stands above. Sorting by comparing two at a time would
/// run in circles: a footer stands left of the headline, which stands above the column, which stands above the footer.
/// Level rules have places too: what stands above one, as the columns of a table, is read before what stands below.
std::vector<POLY_REGN*> in_reading_order(const std::vector<POLY_REGN*>& regions, const DLIST<CLUMP>& rules,
                                         double skew) {
  std::vector<I2BOX> places;
  for (const POLY_REGN* region : regions) places.push_back(level_box(region->box, skew));
  widen_lone_places(places);
  const bool reads_rows = has_rows(regions);
  for (const CLUMP* rule : rules) {
    const bool is_side_of_cells = rule->kind == ClumpKind::cell_row || rule->kind == ClumpKind::grid_row;
    if (places.size() >= kMostRead) break;
    if (rule->kind == ClumpKind::row || (is_side_of_cells && reads_rows)) places.push_back(level_box(rule->box, skew));
  }

  const std::span<const I2BOX> region_places(places.data(), regions.size());
  const auto comes_before = [&](std::size_t a, std::size_t b) {
    return stands_above(places[a], places[b]) ||
           (a < regions.size() && b >= regions.size() && goes_on_beside(places[b], places[a], region_places));
  };
  std::set<std::pair<int, std::size_t>> open;  // left sides and numbers of those that may come next
  std::vector<int> count_above(places.size());
  for (std::size_t i = 0; i < places.size(); ++i) {
    for (std::size_t other = 0; other < places.size(); ++other) count_above[i] += comes_before(other, i);
    if (count_above[i] == 0) open.emplace(places[i].left, i);
  }
  std::vector<POLY_REGN*> sorted;
  while (!open.empty()) {
    const std::size_t next = open.extract(open.begin()).value().second;
    if (next < regions.size()) sorted.push_back(regions[next]);
    for (std::size_t i = 0; i < places.size(); ++i) {
      if (comes_before(next, i) && --count_above[i] == 0) open.emplace(places[i].left, i);
    }
  }
  return sorted;
}

/// Brings the regions among the nodes to the front, in reading order unless all of them have their numbers.
std::vector<POLY_REGN*> sort_regions(DLIST<POLY_BASE>& siblings, const DLIST<CLUMP>& rules, double skew) {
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
  if (!all_numbered && regions.size() <= kMostRead) {
    regions = in_reading_order(regions, rules, skew);
  } else if (!all_numbered) {
    std::ranges::stable_sort(regions, {}, [](const POLY_REGN* region) { return region->box.top; });
  }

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

void collect_in_reading_order(DLIST<POLY_BASE>& siblings, ISLIST<POLY_REGN>& text_out, ISLIST<POLY_REGN>& other_out,
                              bool table_aware, double skew) {
  std::vector<POLY_REGN*> open;
  auto open_regions = [&open, skew](DLIST<POLY_BASE>& nodes, const DLIST<CLUMP>& rules) {
    std::vector<POLY_REGN*> sorted = sort_regions(nodes, rules, skew);
    open.insert(open.end(), sorted.rbegin(), sorted.rend());
  };
  open_regions(siblings, {});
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
    open_regions(region->children, region->rule_lines);
  }
}

void POLY_REGN::sort_children_into(DLIST<POLY_BASE>& siblings, ISLIST<POLY_REGN>& text_out,
                                   ISLIST<POLY_REGN>& other_out, bool table_aware) {
  collect_in_reading_order(siblings, text_out, other_out, table_aware, 0);
}

}  // namespace tevk
