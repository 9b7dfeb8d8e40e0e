#include "engine/decomp/groups/bar_tests.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>
#include <span>
#include <vector>

#include "engine/decomp/outlines/picture_or_frame.h"
#include "engine/model/outlines/chain_cursor.h"
#include "engine/model/outlines/chain_visits.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

/// Where a stretch of an outline runs.
struct PathHeights {
  int length = 0;
  int low_points = 0;  // in the bottom quarter of the outline's height
  int rises = 0;       // into the top quarter
};

/// Follows the outline until it reaches the step `end`.
PathHeights follow(ChainCursor& at, int end, const I2BOX& box) {
  const int quarter = box.height() / 4;
  PathHeights path;
  bool was_high = false;
  for (; at.index() != end; at.forward()) {
    const bool is_high = at.y() <= box.top + quarter;
    ++path.length;
    path.low_points += at.y() > box.bottom - quarter;
    path.rises += is_high && !was_high;
    was_high = is_high;
  }
  return path;
}

struct Ends {
  int left = 0;
  int right = 0;
};

/// The first steps that leave the outermost columns.
Ends find_ends(const POLY_STEP& outline) {
  Ends ends;
  int least = outline.start.x, most = outline.start.x, i = 0;
  for (ChainStep step : outline.steps()) {
    if (step.x < least) {
      least = step.x;
      ends.left = i;
    }
    if (step.x > most) {
      most = step.x;
      ends.right = i;
    }
    ++i;
  }
  return ends;
}

struct Peak {
  int row = 0;
  int width = -1;
};

/// The rows of an outline that a line through its middle may lie on.
struct MiddleRows {
  explicit MiddleRows(int height) : first(height / 4), end(3 * height / 4) {}

  /// The widest row; the middle one of a line with clean edges.
  Peak peak(std::span<const int> rows) const {
    const auto candidates = rows.subspan(first, end - first);
    if (candidates.empty()) return {};
    const int width = std::ranges::max(candidates);
    const auto above = std::ranges::find(candidates, width) - candidates.begin();
    const auto below = std::ranges::find(candidates | std::views::reverse, width).base() - candidates.begin() - 1;
    return {first + static_cast<int>(above + below) / 2, width};
  }

  int first;
  int end;
};

/// Whether the ink on all rows further from the peak than the stroke reaches is clearly narrower.
bool stands_out(const Peak& peak, std::span<const int> rows, const MiddleRows& middle, int stroke) {
  for (int y = middle.first; y < middle.end; ++y) {
    const bool is_beside = y < peak.row - stroke / 2 - 1 || y >= peak.row + stroke / 2 + 2;
    if (is_beside && 4 * rows[y] > 3 * peak.width) return false;
  }
  return true;
}

/// Follows the line in slices, since it may be a little slanted.
bool runs_through(const JudgedOutline& judged, const Peak& whole, const MiddleRows& middle, int stroke) {
  constexpr int kSliceWidth = 300, kLargestRise = 10;
  const I2BOX& box = judged.outline.box;
  const int slices = std::max(1, (judged.width + kSliceWidth / 2) / kSliceWidth);
  std::vector<int> rows(judged.height);
  int covered = 0;
  for (int i = 0; i < slices; ++i) {
    const I2BOX slice(box.left + judged.width * i / slices, box.top, box.left + judged.width * (i + 1) / slices,
                      box.bottom);
    std::ranges::fill(rows, 0);
    judged.outline.add_row_projection_in_box(slice, kDeepestNesting, rows);
    const Peak peak = middle.peak(rows);
    if (4 * peak.width < 3 * slice.width() || std::abs(peak.row - whole.row) > kLargestRise) return false;
    if (!stands_out(peak, rows, middle, stroke)) return false;
    covered += peak.width;
  }
  return covered >= 4 * judged.width / 5;
}

/// How often the outline swells to more than this height, from left to right.
int count_protrusions(const POLY_STEP& outline, int height) {
  std::vector<OUTLINE_EXTENT> columns(outline.box.width());
  outline.column_extents(outline.box, columns);
  int count = 0;
  bool was_high = false;
  for (const OUTLINE_EXTENT& column : columns) {
    const bool is_high = column.low < column.high && column.high - column.low > height;
    count += is_high && !was_high;
    was_high = is_high;
  }
  return count;
}

}  // namespace

bool is_underline_with_text(const JudgedOutline& judged) {
  const POLY_STEP& outline = judged.outline;
  // Holes run the other way round: either way the first path leads over the top.
  auto [end, begin] = find_ends(outline);
  if (outline.area < 1) std::swap(begin, end);
  ChainCursor at(outline);
  while (at.index() != begin) at.forward();

  const PathHeights above = follow(at, end, outline.box);
  if (above.rises < judged.width / (10 * judged.height) || above.low_points < above.length / 15) return false;
  const PathHeights below = follow(at, begin, outline.box);
  return 4 * below.low_points >= 3 * below.length;
}

bool is_strikethrough_bar(const JudgedOutline& judged) {
  const MiddleRows middle(judged.height);
  std::vector<int> rows(judged.height);
  judged.outline.add_row_projection(judged.outline.box.top, true, rows);
  const Peak peak = middle.peak(rows);
  if (peak.width < judged.width / 2 || std::abs(peak.row - judged.height / 2) > judged.height / 5) return false;

  const int stroke = std::max(5, trunc_plus_half(judged.shape.stroke_width()));
  return runs_through(judged, peak, middle, stroke) &&
         count_protrusions(judged.outline, 2 * stroke) >= judged.width / judged.height;
}

}  // namespace tevk
