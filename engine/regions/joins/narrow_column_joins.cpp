// Narrow columns of numbers, bullets and list marks join the text on their right.
#include "engine/regions/joins/narrow_column_joins.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/model/regions/region.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/joins/region_pair_tests.h"
#include "engine/regions/splits/number_text.h"
#include "engine/regions/splits/spacing_split.h"
#include "host/base/numbers.h"
#include "host/base/statistics.h"
#include "host/image/image.h"

namespace tevk {
namespace {

using Regions = std::vector<POLY_REGN*>;

template <class List, class Test>
bool any_of(const List& list, Test test) {
  for (const auto* item : list) {
    if (test(item)) return true;
  }
  return false;
}

/// Marks the regions that may be such a column, and no others. The list goes from right to left from now on.
template <class IsColumn>
Regions mark_narrow_columns(ISLIST<POLY_REGN>& regions, IsColumn is_column) {
  regions.sort([](const POLY_REGN* a, const POLY_REGN* b) { return b->box.left - a->box.left; });
  Regions columns;
  for (POLY_REGN* region : regions) {
    const bool is_marked = is_column(*region);
    region->set_flags(RegionFlag::narrow_column, is_marked);
    if (is_marked) columns.push_back(region);
  }
  return columns;
}

/// Common width of a column with another one, which is moved along the skew of the page to the column's height.
int common_width(const POLY_REGN& column, const POLY_REGN& other, double skew) {
  const int shift = static_cast<int>((column.box.top - other.box.top) * skew);
  return std::min<int>(column.box.right, other.box.right - shift) -
         std::max<int>(column.box.left, other.box.left - shift);
}

/// The text on the right of a narrow column, unless something stands between them. Other narrow columns may, when they
/// have a common width with this one of at least `least_common_width(other)`.
template <class LeastCommonWidth>
POLY_REGN* find_text_beside(const POLY_REGN& column, const BlockingPage& page, LeastCommonWidth least_common_width) {
  constexpr int kReach = 8;  // widths of the column
  POLY_REGN* text = right_neighbour_region(column, page.text_regions);
  if (!text || text->parent != column.parent || text->text_hint() == Hint::yes) return nullptr;
  if (text->box.left >= column.box.right + kReach * column.box.width()) return nullptr;

  I2BOX both = column.box;
  both |= text->box;
  const auto hinders = [&](const auto* thing) { return thing->box.overlaps(both) && !thing->box.overlaps(text->box); };
  const POLY_REGN* parent = as_region(text->parent);
  if (any_of(page.other_regions, hinders) || (parent && any_of(parent->rule_lines, hinders))) return nullptr;
  for (const POLY_REGN* other : page.text_regions) {
    if (other == &column || other == text || !hinders(other)) continue;
    const bool goes_on = other->test_flags(RegionFlag::narrow_column) &&
                         common_width(column, *other, page.skew) >= least_common_width(*other);
    if (!goes_on || any_of(page.margins, hinders)) return nullptr;
  }
  return text;
}

/// Joins each marked region to the text that `find_text` answers for it.
template <class FindText>
int join_columns(BlockingPage& page, FindText find_text) {
  int joins = 0;
  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  at.begin();
  while (POLY_REGN* column = *at) {
    const bool is_open = column->test_flags(RegionFlag::narrow_column) && column->text_hint() != Hint::yes;
    POLY_REGN* text = is_open ? find_text(*column) : nullptr;
    if (text) {
      merge_regions(page, *column, text);
      ++joins;
    } else {
      at.next();
    }
  }
  return joins;
}

// Numbers.

bool is_number_column(const POLY_REGN& region) {
  constexpr int kMostWidth = 150;  // pixels
  return region.box.width() < kMostWidth && reads_as_numbers(region);
}

/// Whether most numbers stand in the gutter between two text columns. They belong to the text there, whatever its
/// lines.
bool stand_in_gutter(const Regions& numbers, const DLIST<POLY_BASE>& columns) {
  constexpr std::size_t kFewest = 4;
  constexpr int kWidestGutter = 150;  // pixels
  if (numbers.size() <= kFewest) return false;
  CMean centres;
  for (const POLY_REGN* region : numbers) centres.Add((region->box.left + region->box.right) / 2);
  const double x = centres.Get(25, 1);
  const auto at_x = std::ranges::count_if(
      numbers, [x](const POLY_REGN* region) { return region->box.left < x && x < region->box.right; });
  int left = INT_MIN, right = INT_MAX;
  for (const POLY_BASE* column : columns) {
    if (column->box.right < x) left = std::max<int>(left, column->box.right);
    if (column->box.left > x) right = std::min<int>(right, column->box.left);
  }
  return at_x >= static_cast<std::ptrdiff_t>(kFewest) && left != INT_MIN && right != INT_MAX &&
         right - left < kWidestGutter;
}

bool stands_level(const TEXT_LINE& number, const TEXT_LINE& text) {
  constexpr double kLikeXHeight = 1.7;
  const double slack = 0.3 * text.box.height();
  return text.box.top - slack < number.box.top && number.box.bottom < text.box.bottom + slack &&
         approximately_equal_double(number.x_height, text.x_height, kLikeXHeight);
}

/// A lone number at the left of the page, with nothing but text above it, is the page's.
bool is_page_number(const POLY_REGN& region, const ISLIST<POLY_REGN>& text_regions) {
  if (region.text_lines.size() > 1) return false;
  return !any_of(text_regions, [&](const POLY_REGN* other) {
    return other != &region &&
           (other->box.left <= region.box.right || other->box.bottom >= region.box.bottom + region.box.height());
  });
}

/// Of many numbers single ones may be measured wrong.
bool numbers_match_lines(const POLY_REGN& numbers, const POLY_REGN& text, const ISLIST<POLY_REGN>& text_regions) {
  const TEXT_LINE* next = text.text_lines.front();
  const TEXT_LINE* last = nullptr;
  std::size_t unmatched = 0;
  for (const TEXT_LINE* number : numbers.text_lines) {
    const TEXT_LINE* line = next;
    while (line && !stands_level(*number, *line)) line = text.text_lines.next_of(line);
    if (!line) {
      ++unmatched;
      continue;
    }
    last = line;
    next = text.text_lines.next_of(line);
  }
  if (unmatched > numbers.text_lines.size() / 10) return false;
  const bool is_at_end = last && last == text.text_lines.back() && text.text_lines.size() > 1;
  return !is_at_end || !is_page_number(numbers, text_regions);
}

// Bullets and list marks.

bool looks_like_markers(const POLY_REGN& region, int most_width) {
  constexpr double kMostHeight = 2.2;  // widths of the marker
  if (region.box.width() >= most_width || region.text_lines.empty()) return false;
  return !any_of(region.text_lines, [](const TEXT_LINE* line) {
    const DLIST<CHAR_GROUP>& members = bk_line_of(*line)->members;
    return members.size() != 1 || members.front()->box.height() > kMostHeight * members.front()->box.width();
  });
}

CHAR_GROUP* marker_of(const TEXT_LINE& line) { return bk_line_of(line)->members.front(); }

bool markers_match_lines(const POLY_REGN& markers, const POLY_REGN& text) {
  constexpr int kSlack = 4;  // pixels above the line
  const TEXT_LINE* line = text.text_lines.front();
  for (const TEXT_LINE* item : markers.text_lines) {
    const I2BOX& marker = marker_of(*item)->box;
    const auto holds_marker = [&marker](const BK_LINE& band) {
      return band.top < marker.top + kSlack && marker.bottom < band.bottom;
    };
    while (line && !holds_marker(*bk_line_of(*line))) line = text.text_lines.next_of(line);
    if (!line) return false;
    line = text.text_lines.next_of(line);
  }
  return true;
}

}  // namespace

int join_digit_columns(BlockingPage& page, bool split_by_spacing) {
  const Regions numbers = mark_narrow_columns(page.text_regions, is_number_column);
  if (numbers.empty()) return 0;
  const bool need_lines = !stand_in_gutter(numbers, page.margins);
  if (split_by_spacing) split_regions_by_spacing(page, SplitRegions::narrow_columns);
  return join_columns(page, [&](const POLY_REGN& column) {
    POLY_REGN* text = find_text_beside(column, page, [](const POLY_REGN&) { return 0; });
    const bool fits = text && (!need_lines || numbers_match_lines(column, *text, page.text_regions));
    return fits ? text : nullptr;
  });
}

int join_marker_columns(BlockingPage& page, bool split_by_spacing) {
  const int resolution = page.image.x_resolution();
  const Regions markers = mark_narrow_columns(
      page.text_regions, [&](const POLY_REGN& region) { return looks_like_markers(region, resolution / 5); });
  if (markers.empty()) return 0;
  if (split_by_spacing) split_regions_by_spacing(page, SplitRegions::narrow_columns);
  return join_columns(page, [&](const POLY_REGN& column) {
    POLY_REGN* text = find_text_beside(column, page, [&](const POLY_REGN& other) {
      const double distance = static_cast<double>(std::abs(column.box.top - other.box.top)) / resolution;
      return 0.6 * std::max(column.box.width(), other.box.width()) - 0.5 * distance;
    });
    if (!text || !markers_match_lines(column, *text)) return static_cast<POLY_REGN*>(nullptr);
    for (const TEXT_LINE* line : column.text_lines) marker_of(*line)->flags.set(GroupFlag::marker);
    return text;
  });
}

}  // namespace tevk
