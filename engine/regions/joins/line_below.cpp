/*
 * Picks the line that goes on below a given one, and measures the distance of their baselines. A
 * first search takes the nearest line of the next row, whatever its column. If that has no common
 * width with the upper line, a second search keeps to the column, and the two distances decide.
 * Searches go forward from the given line, so the list has to run from top to bottom.
 */
#include "engine/regions/joins/line_below.h"

#include <algorithm>
#include <climits>

#include "engine/blocking/block_records.h"
#include "engine/blocking/line_ops.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

enum class Column { any, same };

bool share_columns(const BK_LINE& a, const BK_LINE& b) { return a.right >= b.left && a.left <= b.right; }

/// Whether the letters of the lower line keep clear of the upper one's.
bool is_clear(const TEXT_LINE& upper, const TEXT_LINE& lower, const FacingBaselines& baselines) {
  // Y grows downwards. With the upper baseline at 100 and a descender of 8, a lower line with
  // x-height 20 and capitals 30 high needs its baseline below both 128 and 130.
  const TEXT_SIZE& size = line_size(*bk_line_of(lower));
  return baselines.lower - size.x_height > baselines.upper + line_size(*bk_line_of(upper)).descender &&
         baselines.lower - size.cap_height > baselines.upper;
}

/// Of the lines in the next row the one that stands nearest, or the first one in the line's own column. A line of
/// smaller letters is second choice.
LineBelow find_line_below(const DLIST<TEXT_LINE>& lines, const TEXT_LINE& line, double skew, Column column) {
  const BK_LINE& upper = *bk_line_of(line);
  const double x_height = line_size(upper).x_height;
  const TEXT_LINE* row_start = nullptr;
  LineBelow nearest, smaller;
  int least_gap = INT_MAX;
  for (TEXT_LINE* next = lines.next_of(&line); next; next = lines.next_of(next)) {
    const BK_LINE& lower = *bk_line_of(*next);
    const bool is_in_column = share_columns(upper, lower);
    if (column == Column::same && !is_in_column) continue;
    const bool is_stronger = lower.member_count > upper.member_count;
    const FacingBaselines baselines = baselines_at_facing_ends(line, *next, skew);
    if (!is_clear(line, *next, baselines)) {
      // A line with more members that crowds this one in its own column ends the search; others
      // that aren't clear, such as the rest of the same row, are passed over.
      if (is_in_column && is_stronger) return {};
      continue;
    }
    if (!row_start) {
      row_start = next;
    } else if (is_clear(*row_start, *next, baselines_at_facing_ends(*row_start, *next, skew))) {
      break;
    }

    const LineBelow found{next, baselines.distance()};
    const double lower_x_height = line_size(lower).x_height;
    if (!approximately_equal_double(x_height, lower_x_height, blocking_xheight_tolerance)) {
      if (lower_x_height > x_height) {
        if (is_stronger) return {};
      } else {
        if (nearest.line) continue;
        if (smaller.line) return smaller;
        smaller = found;
        continue;
      }
    }
    if (column == Column::same) return found;
    // Lines with a common width get zero or less and so win over those at the side: for an upper
    // line from 100 to 300, one from 50 to 280 gets -180, one from 320 to 500 gets 20.
    const int gap = lower.right > upper.right ? lower.left - upper.right : upper.left - lower.right;
    if (gap >= least_gap) continue;
    nearest = found;
    least_gap = gap;
  }
  return nearest.line ? nearest : smaller;
}

}  // namespace

FacingBaselines baselines_at_facing_ends(const TEXT_LINE& upper, const TEXT_LINE& lower, double skew) {
  const BK_LINE &a = *bk_line_of(upper), &b = *bk_line_of(lower);
  int x_a, x_b;
  if (share_columns(a, b)) {
    x_a = x_b = line_overlap_mid_x(a, b);
  } else if (b.left > a.right) {
    x_a = a.right;
    x_b = b.left;
  } else {
    x_a = a.left;
    x_b = b.right;
  }
  // The upper baseline is carried along the skew to the lower line's x: a height of 100, with 40
  // pixels to go at a skew of 0.05, becomes 102.
  return {baseline_curve_value(upper.baseline, x_a) + (x_b - x_a) * skew, baseline_curve_value(lower.baseline, x_b)};
}

bool sizes_agree(const TEXT_LINE& upper, const TEXT_LINE& lower, int gap) {
  constexpr double kLikeXHeight = 1.8;
  constexpr double kMostGap = 3.0;  // x-heights that lines of less equal sizes may be apart
  const double a = line_size(*bk_line_of(upper)).x_height, b = line_size(*bk_line_of(lower)).x_height;
  if (!approximately_equal_double(a, b, kLikeXHeight)) return false;
  // X-heights within a factor of 1.4 agree at any gap. 20 and 32 differ by 1.6, so they agree up
  // to a gap of 96 pixels.
  return approximately_equal_double(a, b, (kLikeXHeight + 1) * 0.5) || gap <= kMostGap * std::max(a, b);
}

LineBelow find_next_line_below(const DLIST<TEXT_LINE>& lines, const TEXT_LINE& line, double skew) {
  const LineBelow nearest = find_line_below(lines, line, skew, Column::any);
  if (!nearest.line || share_columns(*bk_line_of(line), *bk_line_of(*nearest.line))) return nearest;
  const LineBelow in_column = find_line_below(lines, line, skew, Column::same);
  const double two_lines = 2 * nearest.distance;
  const bool is_next = in_column.line && in_column.distance <= two_lines &&
                       !approximately_equal_double(in_column.distance, two_lines, regntidy_spacing_ratio);
  return is_next ? in_column : nearest;
}

}  // namespace tevk
