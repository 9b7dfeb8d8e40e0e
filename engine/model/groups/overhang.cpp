// Tells 'l', 'I', '1' and U+0142 apart by what hangs over their stroke: a flag on the left of '1' and 'l', serifs on
// both sides of 'I', a slanted bar across the middle of U+0142.
#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/groups/result_outlines.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/histogram.h"
#include "host/base/log.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

constexpr int kAnyReading = kMayBeOne | kMayBeCapitalI | kMayBeSmallL;

DOUBLE_THRESHOLD least_overhang{0.0625};  // of the letter's height
DOUBLE_THRESHOLD level_top{7};            // columns between the upper corners for each row
DOUBLE_THRESHOLD serif_balance{1.5};      // of the left serif to the right one
DOUBLE_THRESHOLD bar_drift{1.5};          // between the ends of a bar, in the stroke's widths

/// The ink seen along parallel rows that may be tilted: where each one begins and ends.
class TiltedRows {
 public:
  /// `along` is the direction of the rows; the first one goes through the middle of the box's upper side.
  TiltedRows(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, I2COORD along)
      : length_(std::hypot(along.x, along.y)),
        begins_(result.box.height() + 1, 32767),
        ends_(result.box.height() + 1, -32767) {
    const int offset = result.box.centre().x * along.y - result.box.top * along.x;
    for (const CHAR_GROUP* group : result_groups(result, groups)) {
      for (const POLY_STEP* outline : group->outlines) outline->projection_profile(along, offset, begins_, ends_);
    }
  }

  int count() const { return static_cast<int>(begins_.size()); }
  bool has_ink(int row) const { return begins_[row] <= ends_[row]; }
  /// Pixels times `length()`, like all positions.
  int begin(int row) const { return begins_[row]; }
  int end(int row) const { return ends_[row]; }
  int width(int row) const { return ends_[row] - begins_[row]; }
  double length() const { return length_; }

 private:
  double length_;
  std::vector<int> begins_;
  std::vector<int> ends_;
};

/// The upper corners of the whole run.
struct Corners {
  I2COORD left;
  I2COORD right;
};
Corners upper_corners(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  Corners corners{result.box.centre(), result.box.centre()};
  auto leftness = [](I2COORD p) { return -2 * p.x - p.y; };
  auto rightness = [](I2COORD p) { return 2 * p.x - p.y; };
  for (const CHAR_GROUP* group : result_groups(result, groups)) {
    for (const POLY_STEP* outline : group->outlines) {
      const auto [left, right] = outline->slanted_top_corners();
      if (leftness(left) > leftness(corners.left)) corners.left = left;
      if (rightness(right) > rightness(corners.right)) corners.right = right;
    }
  }
  return corners;
}

bool boxes_hold(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  for (const CHAR_GROUP* group : result_groups(result, groups)) {
    if (!result.box.contains(group->box)) return false;
    for (const POLY_STEP* outline : group->outlines) {
      if (!group->box.contains(outline->box)) return false;
    }
  }
  return true;
}

/// Whether a bar crosses the stroke on a slant: along the rows tilted like it, both its ends lie at one height.
int analyse_bar(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, I2COORD stroke) {
  constexpr I2COORD kBar{5, -3};
  const TiltedRows rows(result, groups, kBar);
  const double length = rows.length();
  // Tilted rows that meet neither the serifs at the top nor those at the foot.
  const int first = rows.count() / 4;
  const int end = rows.count() * 7 / 10;
  HISTOGRAM widths(0, static_cast<int>((result.box.width() + 1.5) * length) + 1);
  int widest = 0;
  for (int row = first; row < end; ++row) {
    if (!rows.has_ink(row)) continue;
    widths.add(rows.width(row));
    widest = std::max(widest, rows.width(row));
  }
  const double median = widths.median();
  double reference = std::max(1.25 * median, std::min(2 * median, median + 2.5 * length));
  for (int row = 0; row < first; ++row) {
    if (rows.has_ink(row)) reference = std::max<double>(reference, rows.width(row));
  }
  if (reference > widest) return kAnyReading;

  // Positions are taken relative to the stroke, which drifts from row to row.
  const double drift = static_cast<double>(stroke.x * kBar.x + stroke.y * kBar.y) /
                       static_cast<double>(stroke.y * kBar.x - stroke.x * kBar.y) * kBar.x;
  auto begin = [&](int row) { return rows.begin(row) - drift * row; };
  auto ending = [&](int row) { return rows.end(row) - drift * row; };
  const double wide = widest - 1.5 * length;
  double first_begin = 1e9, last_begin = -1e9, first_end = 1e9, last_end = -1e9;
  for (int row = first; row < end; ++row) {
    if (!rows.has_ink(row) || rows.width(row) < wide) continue;
    first_begin = std::min(first_begin, begin(row));
    last_begin = std::max(last_begin, begin(row));
    first_end = std::min(first_end, ending(row));
    last_end = std::max(last_end, ending(row));
  }
  struct Protrusion {
    double sum = 0;
    double rows = 0;
    void add(double amount, int row) {
      if (amount <= 0) return;
      sum += amount;
      rows += amount * row;
    }
    double mean_row() const { return rows / sum; }
  };
  Protrusion left, right;
  for (int row = first; row < end; ++row) {
    if (!rows.has_ink(row) || rows.width(row) < wide) continue;
    left.add((first_begin + last_begin) / 2 - begin(row), row);
    right.add(ending(row) - (first_end + last_end) / 2, row);
  }
  if (left.sum == 0 || right.sum == 0) return kMayBeSlashedL;
  const double allowed = bar_drift * (median / length) * 3 / length;
  return right.mean_row() - left.mean_row() <= allowed ? kMayBeSlashedL : 0;
}

/// How far the top of the letter reaches over the sides of its stroke.
struct Overhangs {
  int left;
  int right;
  bool is_level;  // the top runs from corner to corner
};
std::optional<Overhangs> measure_overhangs(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, I2COORD stroke) {
  const Corners corners = upper_corners(result, groups);
  const TiltedRows rows(result, groups, {1, 0});
  const int top = result.box.top;
  const int first = std::max(corners.left.y, corners.right.y) - top;
  const int end = rows.count() / 2;
  HISTOGRAM widths(0, result.box.width());
  for (int row = first; row < end; ++row) {
    if (rows.has_ink(row)) widths.add(rows.width(row));
  }
  if (widths.total_count() == 0) return {};

  // Columns are taken relative to the stroke, which drifts from row to row.
  const double drift = static_cast<double>(stroke.x) / stroke.y;
  const double stroke_width = widths.fractile(0.25);
  double begin = 0, ending = 0;
  int count = 0;
  for (int row = first; row < end && count < std::max(result.box.height() / 8, 3); ++row) {
    if (!rows.has_ink(row) || rows.width(row) > stroke_width) continue;
    begin += rows.begin(row) - drift * row;
    ending += rows.end(row) - drift * row;
    ++count;
  }
  if (count == 0) return {};
  auto column_of = [&](I2COORD corner) { return corner.x - drift * (corner.y - top); };
  const int columns = corners.right.x - corners.left.x;
  const int rise = std::abs(corners.right.y - corners.left.y);
  return Overhangs{round_half_away(begin / count - column_of(corners.left)),
                   round_half_away(column_of(corners.right) - ending / count), columns >= dblmuldbl(rise, level_top)};
}

int readings_for(const Overhangs& overhangs, int height) {
  const auto [left, right, is_level] = overhangs;
  const float least = dblmuldbl(height, least_overhang);
  const bool left_counts = left >= 2 && left >= least;
  const bool right_counts = right >= 2 && right >= least;
  if (!is_level) return right <= 1 && left_counts && left >= right + 3 ? kMayBeOne | kMayBeSmallL : kAnyReading;
  if (right <= 1 && left < 2) return kAnyReading;
  if (right <= 1 && left >= least && left >= right + 4) return kMayBeOne | kMayBeSmallL;
  const bool is_balanced = left_counts && right_counts && dblmuldbl(right, serif_balance) >= left;
  return is_balanced ? kMayBeCapitalI : kAnyReading;
}

CHAR_GROUP* tallest_group(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  CHAR_GROUP* tallest = nullptr;
  for (CHAR_GROUP* group : result_groups(result, groups)) {
    if (!tallest || group->box.height() > tallest->box.height()) tallest = group;
  }
  return tallest;
}

}  // namespace

SlantBandExtents result_slant_band_extents(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  CHAR_GROUP* tallest = tallest_group(result, groups);
  if (!tallest) return {};
  const I2COORD slant = group_slant(*tallest);
  const I2COORD down = slant.y != 0 ? -slant : I2COORD(0, 1);  // nobody could measure it
  const int top = result.box.top, middle = (top + result.box.bottom) / 2, lower = (middle + result.box.bottom) / 2;
  VALUE_RANGE above{INT_MAX, INT_MIN}, below = above;
  const auto widen = [down](VALUE_RANGE& range, const POLY_STEP& outline, int y1, int y2) {
    const VALUE_RANGE found = outline.projection_range_in_rows(down, y1, y2);
    range = {std::min(range.min, found.min), std::max(range.max, found.max)};
  };
  for_result_outlines(result, groups, [&](const POLY_STEP& outline, const CHAR_GROUP&) {
    widen(above, outline, top, middle);
    widen(below, outline, middle, lower);
  });
  if (above.min > above.max || below.min > below.max) return {};
  return {above.max - above.min, below.min - above.min, below.max - above.max};
}

int result_analyse_overhangs(const CHAR_RESULT& result, I2COORD font_slant, bool slashed_l,
                             const DLIST<CHAR_GROUP>& groups) {
  CHAR_GROUP* tallest = tallest_group(result, groups);
  if (!tallest) return 0;
  if (!boxes_hold(result, groups)) {
    global_log.trace_point();
    return kAnyReading;
  }
  // Downwards. A letter that seems to differ from its font was measured badly.
  I2COORD stroke = -group_slant(*tallest);
  if ((stroke.x != 0) != (font_slant.x != 0)) stroke = -font_slant;
  if (stroke.y == 0) stroke = {0, 1};  // nobody measured the font

  if (slashed_l) {
    const int readings = analyse_bar(result, groups, stroke);
    if (readings != kAnyReading) return readings;
  }
  const std::optional<Overhangs> overhangs = measure_overhangs(result, groups, stroke);
  return overhangs ? readings_for(*overhangs, result.box.height()) : 0;
}

}  // namespace tevk
