/*
 * Searches a bitmap of touching characters for a cut, in the way that the mode names.
 * CutPathSearch prepares the window and the bridges once, and then sends each search to the
 * bridges or to one of three column finders. These measure the ink in a range of columns and
 * choose one, which upright_cut turns into a path, provided that ink remains on both sides. An
 * empty answer at any step means that there is no cut.
 */
#include "engine/chop/cut_path.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace tevk {
namespace {

struct Columns {
  int first;
  int count;
  int last() const { return first + count - 1; }
};

/// From the middle of the first character that is expected to the middle of the second.
std::optional<Columns> columns_to_search(const CutWindow& window, int characters) {
  // In a window 40 wide with 2 characters, one takes 20, so the search covers columns 10 to 29
  // unless kMostCutColumns ends it sooner. At least three columns stay out of it on either side.
  const int width = window.width() / characters;
  const int first = std::max(width / 2, 3);
  const int count = std::min({width, window.width() - 3 - first, kMostCutColumns - 1 - first});
  if (count < 1) return {};
  return Columns{first, count};
}

// Counts the rows from the first ink to the last, gaps included. In an empty column `top` runs to
// the full height and the answer is 0.
int extent_of(const CutWindow& window, int x) {
  int top = 0;
  int bottom = window.height();
  while (top < bottom && !window.is_ink(x, top)) ++top;
  while (bottom > top && !window.is_ink(x, bottom - 1)) --bottom;
  return bottom - top;
}

template <class Measure>
std::vector<int> measure(const Columns& columns, Measure of_column) {
  std::vector<int> values;
  for (int i = 0; i < columns.count; ++i) values.push_back(of_column(columns.first + i));
  return values;
}

/// The last column of the first stretch with the least ink.
std::optional<int> column_with_least_ink(const CutWindow& window, int characters) {
  const auto columns = columns_to_search(window, characters);
  if (!columns) return {};
  const std::vector<int> ink = measure(*columns, [&](int x) { return window.ink_in_column(x); });
  const int least = *std::ranges::min_element(ink);
  // The least ink must be below a tenth of the height: at 30 rows, 2 pixels will do and 3 won't.
  if (least * 10 >= window.height()) return {};
  auto at = std::ranges::find(ink, least);
  while (at != ink.end() && *at == least) ++at;
  const int last = columns->first + static_cast<int>(at - ink.begin()) - 1;
  // With ink of 4, 2, 1, 1, 5 in columns 10 to 14, the answer is 13. A stretch that goes on to the
  // end of the range, at 14, gives 13 too.
  return last == columns->last() ? last - 1 : last;
}

/// The end of a stretch where the ink is lowest, the nearest to where the first character should end.
std::optional<int> column_with_least_extent(const CutWindow& window, int characters) {
  const auto columns = columns_to_search(window, characters);
  if (!columns) return {};
  const std::vector<int> extents = measure(*columns, [&](int x) { return extent_of(window, x); });
  const int least = *std::ranges::min_element(extents);
  // At a height of 32, no cut is made if even the best column spans more than 26 rows.
  if (least > window.height() * 13 / 16) return {};
  const int expected = window.width() / characters;
  std::optional<int> nearest;
  for (int i = 0; i < columns->count; ++i) {
    const bool ends_stretch = extents[i] == least && (i + 1 == columns->count || extents[i + 1] != least);
    const int column = columns->first + i;
    // Of two that are equally near, the left one stays: with 20 expected, 18 wins over 22.
    if (ends_stretch && (!nearest || std::abs(column - expected) < std::abs(*nearest - expected))) nearest = column;
  }
  return nearest;
}

/// For two characters that are joined over most of their width.
std::optional<int> column_in_wide_pair(const CutWindow& window, int characters) {
  // Looks for the first run of columns, longer than 5/8 of the width, that have ink both near the
  // top and near the bottom. In a window 40 wide it needs 26 columns.
  if (characters != 2) return {};
  const int width = window.width(), height = window.height();
  const int fewest = 5 * width / 8;
  int run = 0;
  int start = 0;  // columns outside of runs
  for (int x = 0; x < width; ++x) {
    const bool is_tall =
        window.ink_in_column(x, 0, 5 * height / 32) > 0 && window.ink_in_column(x, 27 * height / 32, height) > 0;
    if (is_tall) {
      ++run;
      continue;
    }
    if (run > fewest) break;
    // Skips the run that was too short and the column that ended it, so `start` is where the next
    // run would begin.
    start += run + 1;
    run = 0;
  }
  if (run <= fewest) return {};
  // At a height of 32 the margin is 8: a run that starts at column 2 loses its first 6. If the
  // margins leave nothing of it, the count falls below 1 and there is no cut.
  const int margin = std::max(height / 4, 3);
  if (start < margin) {
    run -= margin - start;
    start = margin;
  }
  const Columns columns{start, std::min({run, width - margin - start, kMostCutColumns - 1 - start})};
  if (columns.count < 1) return {};
  const std::vector<int> ink = measure(columns, [&](int x) { return window.ink_in_column(x); });
  const int least = *std::ranges::min_element(ink);
  if (least >= height / 2) return {};
  // Searching backwards gives the rightmost of the columns with the least ink.
  return columns.last() - static_cast<int>(std::ranges::find(ink.rbegin(), ink.rend(), least) - ink.rbegin());
}

/// Refuses a cut that leaves no ink on a side.
std::optional<CutPath> upright_cut(const CutWindow& window, std::optional<int> column) {
  if (!column) return {};
  const auto has_ink = [&window](int from, int to) {
    for (int x = from; x < to; ++x) {
      if (window.ink_in_column(x) > 0) return true;
    }
    return false;
  };
  // The column itself belongs to the left side.
  if (!has_ink(0, *column + 1) || !has_ink(*column + 1, window.width())) return {};
  // Runs from the bottom edge up to the top.
  return CutPath{{*column, window.height()}, {0, -window.height()}};
}

}  // namespace

// Ink may fill five sixths of the window at most: 1000 pixels of 40 by 30, but not 1001. The
// bridges are built from the window, so it must be declared before them.
CutPathSearch::CutPathSearch(const VP_BITMAP& bitmap)
    : window_(bitmap),
      can_cut_(CutWindow::is_sound(bitmap) && window_.ink() * 6 <= window_.width() * window_.height() * 5),
      bridges_(window_) {}

std::optional<CutPath> CutPathSearch::find(uint32_t characters, CutPathMode mode, int limit) {
  // With more characters than columns, the width of one would come out as 0.
  if (!can_cut_ || characters == 0 || characters > static_cast<uint32_t>(window_.width())) return {};
  const auto count = static_cast<int>(characters);
  switch (mode) {
    case kLeastExtent:
      return upright_cut(window_, column_with_least_extent(window_, count));
    case kThinnerBridges:
      return bridges_.follow_thinner(count, limit);
    case kThinnestBridge:
      return bridges_.find_thinnest(count, limit);
    case kLeastInk:
      return upright_cut(window_, column_with_least_ink(window_, count));
    case kWidePair:
      return upright_cut(window_, column_in_wide_pair(window_, count));
    default:
      return {};
  }
}

std::optional<CutPath> find_cut_path(const VP_BITMAP& bitmap, uint32_t characters, CutPathMode mode) {
  return CutPathSearch(bitmap).find(characters, mode);
}

}  // namespace tevk
