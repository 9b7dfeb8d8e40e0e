#include "engine/model/regions/order/reading_order.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <utility>

#include "engine/model/regions/order/column_gap.h"
#include "engine/model/regions/order/level_rules.h"
#include "engine/model/regions/order/running_heads.h"

namespace tevk {
namespace {

using Parts = std::vector<Places>;  // one read after the other

/// Rows from `begin` to before `end`.
struct RowRange {
  std::size_t begin = 0;
  std::size_t end = 0;
};

/// The rows, one below the other, that have the most text beside the gap, and none that only crosses it.
RowRange rows_beside(const std::vector<Places>& rows, const ColumnGap& gap) {
  constexpr int kPictureHeight = 8;  // line heights of white: a picture over all columns, which isn't among the places
  RowRange best, here;
  int most = 0, height = 0;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const int found = height_beside(rows[i], gap);
    const auto crosses = [&gap](const Place* place) { return gap.is_crossed_by(place->box); };
    if (found <= 0 && std::ranges::any_of(rows[i], crosses)) {
      here.begin = i + 1, height = 0;
      continue;
    }
    const int white = i > here.begin ? box_of(rows[i]).top - box_of(rows[i - 1]).bottom : 0;
    if (white > kPictureHeight * gap.line_height) here.begin = i, height = 0;
    here.end = i + 1, height += found;
    if (height > most || (height == most && here.begin == best.begin)) best = here, most = height;
  }
  return best;
}

/// Labels and the like: single lines that stand in as many columns in each row.
bool are_grid(const std::vector<Places>& rows, int line_height) {
  constexpr std::size_t kFewestColumns = 2;
  const std::size_t columns = rows.front().size();
  return columns >= kFewestColumns && std::ranges::all_of(rows, [=](const Places& row) {
           return row.size() == columns &&
                  std::ranges::all_of(row, [=](const Place* place) { return place->box.height() < 2 * line_height; });
         });
}

/// Again and again the leftmost of what begins in the topmost line.
Parts lines_of(Places places, int line_height) {
  Parts lines;
  while (!places.empty()) {
    const int top = std::ranges::min(places, {}, [](const Place* place) { return place->box.top; })->box.top;
    const auto next = std::ranges::min_element(places, {}, [=](const Place* place) {
      return place->box.top < top + line_height ? place->box.left : std::numeric_limits<int>::max();
    });
    lines.push_back({*next});
    places.erase(next);
  }
  return lines;
}

/// What columns run round comes first when it stands at their top, else last.
Parts columns_of(const Places& places, const ColumnGap& gap) {
  Places before, left, right, after;
  for (const Place* place : places) {
    const auto is_column_above = [&](const Place* other) {
      return !gap.is_crossed_by(other->box) && other->box.h_overlap(place->box) > 0 &&
             other->box.bottom <= place->box.top;
    };
    if (!gap.is_crossed_by(place->box)) {
      (gap.has_on_left(place->box) ? left : right).push_back(place);
    } else {
      (std::ranges::none_of(places, is_column_above) ? before : after).push_back(place);
    }
  }
  return {before, left, right, after};
}

Parts parts_of_page(Places places, int line_height) {
  const Places foot = take_foot(places, line_height), head = take_head(places, line_height);
  return {head, places, foot};
}

/// Parts several places into what is read one after the other.
Parts parts_of(const Places& places, const ReaderView& page) {
  const std::optional<ColumnGap> gap = find_column_gap(places, page.line_height);
  if (const auto parts = part_at_rule(places, page.rules, gap, page.line_height)) return {parts->first, parts->second};
  const std::vector<Places> rows = rows_of(places);
  if (rows.size() > 1 && (page.is_table || are_grid(rows, page.line_height))) return rows;
  const auto is_cell = [](const Place* place) { return place->region->region_type == CELL_REGN; };
  const bool are_cells_over_several_rows = page.is_table && std::ranges::all_of(places, is_cell);
  if (!gap || are_cells_over_several_rows) return rows;
  const auto [begin, end] = rows_beside(rows, *gap);
  if (begin == end) return rows;
  if (end - begin == rows.size()) return columns_of(places, *gap);
  return {joined_rows(rows, 0, begin), joined_rows(rows, begin, end), joined_rows(rows, end, rows.size())};
}

}  // namespace

std::vector<POLY_REGN*> in_reading_order(const ReaderView& page) {
  std::vector<POLY_REGN*> regions;
  Parts open;  // the next one at the end
  const auto read_later = [&open](Parts parts) {
    std::erase_if(parts, [](const Places& part) { return part.empty(); });
    open.insert(open.end(), parts.rbegin(), parts.rend());
  };

  Places text = page.places;
  const Places advertisement = take_advertisement(text, page.rules);
  read_later(parts_of_page(advertisement, page.line_height));
  read_later(parts_of_page(text, page.line_height));
  while (!open.empty()) {
    const Places next = std::move(open.back());
    open.pop_back();
    if (next.size() > 1) {
      Parts parts = parts_of(next, page);
      const bool is_parted =
          std::ranges::all_of(parts, [&next](const Places& part) { return part.size() < next.size(); });
      read_later(is_parted ? std::move(parts) : lines_of(next, page.line_height));
    } else if (next.front()->on_it.empty()) {
      regions.push_back(next.front()->region);
    } else {
      Places on_picture;
      for (const Place& place : next.front()->on_it) on_picture.push_back(&place);
      read_later(parts_of_page(on_picture, page.line_height));
    }
  }
  regions.insert(regions.end(), page.rest.begin(), page.rest.end());
  return regions;
}

}  // namespace tevk
