// The order is made before anybody knows what is text: photographs, charts and frames are full of small text regions
// then. So a region counts only for what a reader would see.
#include "engine/model/regions/order/reader_view.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <iterator>
#include <utility>

#include "host/base/statistics.h"

namespace tevk {
namespace {

/// Where a box that lies askew would stand on a level page: what leans isn't as high as the box around it.
I2BOX level_box(const I2BOX& box, double skew) {
  if (skew == 0 || box.is_empty()) return box;
  const double lean = std::abs(skew), square = 1 - lean * lean;
  const double x = (box.left + box.right) / 2.0, y = (box.top + box.bottom) / 2.0;
  const double width = std::max((box.width() - lean * box.height()) / square, 1.0);
  const double height = std::max((box.height() - lean * box.width()) / square, 1.0);
  const double level_x = x + skew * y, level_y = y - skew * x;
  const auto coordinate = [](double value) { return clamp_coordinate(static_cast<int>(value)); };
  return {coordinate(level_x - width / 2), coordinate(level_y - height / 2), coordinate(level_x + width / 2),
          coordinate(level_y + height / 2)};
}

/// Where the text in a region stands; empty when it holds none. Its lines are added to the others.
I2BOX collect_text(const POLY_REGN& region, std::vector<int>& line_heights) {
  I2BOX text;
  std::vector<const POLY_REGN*> open{&region};
  while (!open.empty()) {
    const POLY_REGN& next = *open.back();
    open.pop_back();
    if (next.region_type == TEXT_REGN || next.region_type == CELL_REGN) text |= next.box;
    for (const TEXT_LINE* line : next.text_lines) line_heights.push_back(line->box.height());
    for (const POLY_BASE* node : next.children) {
      if (const POLY_REGN* child = as_region(node)) open.push_back(child);
    }
  }
  return text;
}

/// How far lines reach that hold some of other text, or noise, tells nothing of their column.
void leave_out_stray_lines(I2BOX& box, std::vector<I2BOX> lines) {
  constexpr std::size_t kStrayShare = 8;  // of the lines
  const std::size_t stray = lines.size() / kStrayShare;
  if (stray == 0) return;
  std::ranges::nth_element(lines, lines.begin() + stray, {}, &I2BOX::left);
  const int left = lines[stray].left;
  std::ranges::nth_element(lines, lines.begin() + stray, std::greater(), &I2BOX::right);
  const int right = lines[stray].right;
  if (left < right) box = I2BOX(left, box.top, right, box.bottom);
}

Place place_of(POLY_REGN& region, const I2BOX& text, double skew) {
  constexpr int kTouchingShare = 8, kMostTouching = 8;  // of its height, and pixels, may lie beside the next row
  Place place;
  place.region = &region;
  place.has_text = !text.is_empty();
  place.box = level_box(place.has_text ? text : region.box, skew);
  const int margin = std::clamp(place.box.height() / kTouchingShare, 0, kMostTouching);
  place.box.outset(0, -margin);
  for (const TEXT_LINE* line : region.text_lines) place.lines.push_back(level_box(line->box, skew));
  leave_out_stray_lines(place.box, place.lines);
  if (place.lines.empty()) place.lines.push_back(place.box);
  return place;
}

/// The middle one of all lines.
int usual_height(std::vector<int> line_heights) {
  constexpr int kUntold = 40;  // before there are lines
  if (line_heights.empty()) return kUntold;
  return std::max(ranked_value(std::move(line_heights)), 1);
}

/// A table is read row by row, but not when its cells are high: then they are sheets or columns in frames.
bool has_rows(const std::vector<POLY_REGN*>& cells) {
  const auto is_low = [](const POLY_REGN* cell) { return cell->box.height() < cell->box.width(); };
  return 2 * std::ranges::count_if(cells, is_low) > std::ssize(cells);
}

bool are_cells(const std::vector<POLY_REGN*>& regions) {
  const auto is_cell = [](const POLY_REGN* region) { return region->region_type == CELL_REGN; };
  return 2 * std::ranges::count_if(regions, is_cell) > std::ssize(regions);
}

/// What lies on a picture is read with it, unless other text runs round the picture, or text takes most of it: then it
/// is a page.
std::vector<Place> gather_on_pictures(std::vector<Place> places, double skew) {
  std::vector<Place> pictures;
  for (const Place& place : places) {
    if (place.region->is_graphic())
      pictures.push_back({place.region, level_box(place.region->box, skew), {}, true, {}});
  }
  for (Place& picture : pictures) {
    const auto is_on_it = [&picture](const Place& place) {
      return place.region == picture.region || (10 * place.box.h_overlap(picture.box) > 9 * place.box.width() &&
                                                10 * place.box.v_overlap(picture.box) > 9 * place.box.height());
    };
    const auto reaches_into_it = [&](const Place& place) {
      const auto overlaps_it = [&picture](const I2BOX& line) { return line.overlaps(picture.box); };
      return !is_on_it(place) && std::ranges::any_of(place.lines, overlaps_it);
    };
    int64_t text_area = 0;
    for (const Place& place : places) {
      if (place.region != picture.region && is_on_it(place)) text_area += place.box.area();
    }
    if (text_area == 0 || 2 * text_area > picture.box.area() || std::ranges::any_of(places, reaches_into_it)) continue;
    const auto first = std::stable_partition(places.begin(), places.end(), std::not_fn(is_on_it));
    picture.on_it.assign(std::make_move_iterator(first), std::make_move_iterator(places.end()));
    places.erase(first, places.end());
  }
  for (Place& picture : pictures) {
    if (!picture.on_it.empty()) places.push_back(std::move(picture));
  }
  return places;
}

/// Takes out what parts no text: pictures that text runs round, and pieces of frames.
std::vector<POLY_REGN*> take_rest(std::vector<Place>& places, int line_height) {
  const auto parts_nothing = [&](const Place& place) {
    if (place.box.is_empty()) return true;
    const bool is_piece_of_frame = 2 * place.box.width() < line_height && place.box.height() > 2 * line_height;
    const auto overlaps_it = [&place](const Place& other) { return &other != &place && other.box.overlaps(place.box); };
    return place.on_it.empty() && (is_piece_of_frame || (!place.has_text && std::ranges::any_of(places, overlaps_it)));
  };
  std::vector<POLY_REGN*> rest;
  for (const Place& place : places) {
    if (parts_nothing(place)) rest.push_back(place.region);
  }
  std::erase_if(places, [&rest](const Place& place) { return std::ranges::find(rest, place.region) != rest.end(); });
  return rest;
}

/// Widens what has nothing beside it and stands over no column, as a page number between two of them, to the page.
void widen_lone_places(std::vector<Place>& places) {
  I2BOX page;
  std::vector<I2BOX> columns;
  for (const Place& place : places) {
    page |= place.box;
    const auto is_beside = [&place](const Place& other) {
      return &other != &place && other.box.v_overlap(place.box) > 0;
    };
    if (std::ranges::any_of(places, is_beside)) columns.push_back(place.box);
  }
  for (Place& place : places) {
    const auto shares_column = [&place](const I2BOX& column) { return column.h_overlap(place.box) > 0; };
    if (std::ranges::any_of(columns, shares_column)) continue;
    place.box.left = page.left;
    place.box.right = page.right;
  }
}

std::vector<I2BOX> level_rules(const DLIST<CLUMP>& lines, bool with_sides_of_cells, double skew) {
  constexpr std::size_t kMost = 3000;
  std::vector<I2BOX> rules;
  for (const CLUMP* line : lines) {
    const bool is_side_of_cells = line->kind == ClumpKind::cell_row || line->kind == ClumpKind::grid_row;
    if (rules.size() >= kMost) break;
    if (line->kind == ClumpKind::row || (is_side_of_cells && with_sides_of_cells))
      rules.push_back(level_box(line->box, skew));
  }
  return rules;
}

}  // namespace

ReaderView::ReaderView(const std::vector<POLY_REGN*>& regions, const DLIST<CLUMP>& lines, double skew) {
  const bool are_columns_in_frames = are_cells(regions) && !has_rows(regions);
  is_table = are_cells(regions) && has_rows(regions);
  rules = level_rules(lines, !are_columns_in_frames, skew);
  std::vector<int> line_heights;
  for (POLY_REGN* region : regions) all_.push_back(place_of(*region, collect_text(*region, line_heights), skew));
  line_height = usual_height(std::move(line_heights));
  all_ = gather_on_pictures(std::move(all_), skew);
  rest = take_rest(all_, line_height);
  widen_lone_places(all_);
  for (const Place& place : all_) places.push_back(&place);
}

}  // namespace tevk
