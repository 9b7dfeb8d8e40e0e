/*
 * Keeps an index beside the list of lines, in the same order, in which each place holds the lowest
 * bottom reached so far. These values never decrease along the index, which allows a binary search
 * by height. Insertion, removal and growth must go through here, or index and list drift apart.
 */
#include "engine/blocking/text_lines/line_column.h"

#include <algorithm>
#include <cmath>

#include "engine/blocking/block_records.h"

namespace tevk {

LineColumn::LineColumn(DLIST<TEXT_LINE>& lines) : lines_(lines) {
  places_.reserve(lines.size());
  double lowest = -INFINITY;
  for (TEXT_LINE* line : lines) {
    lowest = std::max(lowest, bk_line_of(*line)->bottom);
    places_.push_back({line, lowest});
  }
}

TEXT_LINE* LineColumn::first_below(double y) const {
  // Bottoms of 50, 80 and 60 are kept as 50, 80 and 80. If the second line is freed, the third
  // keeps 80, so its real bottom is tested too.
  auto place = std::ranges::upper_bound(places_, y, {}, &Place::lowest);
  while (place != places_.end() && bk_line_of(*place->line)->bottom <= y) ++place;
  return place != places_.end() ? place->line : nullptr;
}

void LineColumn::insert(TEXT_LINE* line, TEXT_LINE* next) {
  const double bottom = bk_line_of(*line)->bottom;
  auto place = next ? place_of(*next, bk_line_of(*next)->bottom) : places_.end();
  const double lowest = place != places_.begin() ? std::prev(place)->lowest : -INFINITY;
  lower(places_.insert(place, {line, lowest}), bottom);
  if (next) {
    DLIST_ITERATOR<TEXT_LINE>(lines_, next).insert_before(line);
  } else {
    lines_.append_at_end(line);
  }
}

void LineColumn::free(TEXT_LINE* line) {
  places_.erase(place_of(*line, bk_line_of(*line)->bottom));
  lines_.remove(line);
  delete line;
}

void LineColumn::line_has_grown(const TEXT_LINE& line, double bottom_before) {
  lower(place_of(line, bottom_before), bk_line_of(line)->bottom);
}

void LineColumn::lower(Places::iterator place, double bottom) {
  // May stop at the first place that reaches as far, since all later ones do too.
  for (; place != places_.end() && place->lowest < bottom; ++place) place->lowest = bottom;
}

LineColumn::Places::iterator LineColumn::place_of(const TEXT_LINE& line, double bottom) {
  const auto first = std::ranges::lower_bound(places_, bottom, {}, &Place::lowest);
  return std::ranges::find(first, places_.end(), &line, &Place::line);
}

}  // namespace tevk
