/*
 * Derives lengths, areas, stroke widths, distances and simple shape tests from a group's outlines
 * and box. Sums over the outlines feed the ratios, while scanline tables serve the measures of run
 * width and stroke depth. Values are worked out anew on each call, except the two reference rows,
 * which are kept in the group once measured. Groups without outlines give 0 or fall back on the
 * box in several of the measures, so callers can't take 0 for a real width.
 */
#include "engine/model/groups/group_measures.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numeric>
#include <vector>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/outline_distance_peak.h"
#include "engine/model/outlines/scan_tables.h"
#include "engine/model/outlines/stroke_slant.h"
#include "host/base/host_settings.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD compact_factor{32.0};

// Perimeter squared over this many areas is 1 for a square.
constexpr int kSquareRatio = 16;

template <class Value, class Measure>
Value sum_over(const CHAR_GROUP& group, Measure measure) {
  Value sum = 0;
  for (const POLY_STEP* outline : group.outlines) sum += measure(*outline);
  return sum;
}

// The outline count makes several equal squares score like one: two squares of 10 by 10 have
// perimeter 80 and area 200, and 6400 / (16 * 200 * 2) is 1. Without area or outlines the result
// is 0, not infinity.
float compactness(float perimeter, int area, int outlines) {
  const float square = static_cast<float>(kSquareRatio) * std::abs(static_cast<float>(area)) * outlines;
  return square == 0 ? 0 : perimeter * perimeter / square;
}

float weighted_perimeter(const CHAR_GROUP& group) {
  return sum_over<float>(group, [](const POLY_STEP& outline) { return outline.hole_weighted_perimeter(); });
}
int ink_area(const CHAR_GROUP& group) {
  return sum_over<int>(group, [](const POLY_STEP& outline) { return outline.area_with_holes(); });
}

/// A cached row, measured on the first outline; without one, the side of the box.
int reference_row(const CHAR_GROUP& group, int16_t& cached, int (*measure)(const POLY_STEP&), int side) {
  // `cached` is a field of the group itself, and kUnsetRow marks it as not yet measured. Once
  // filled it stays, even if the outlines change, until it is set back.
  if (cached == kUnsetRow) {
    const POLY_STEP* outline = group.outlines.front();
    cached = clamp_coordinate(outline ? measure(*outline) : side);
  }
  return cached;
}

}  // namespace

int group_perimeter(const CHAR_GROUP& group) {
  return sum_over<int>(group, [](const POLY_STEP& outline) { return outline.perimeter_sum(); });
}
int group_area(const CHAR_GROUP& group) {
  return sum_over<int>(group, [](const POLY_STEP& outline) { return outline.area_sum(); });
}

float group_compactness(const CHAR_GROUP& group) {
  return compactness(weighted_perimeter(group), ink_area(group), static_cast<int>(group.outlines.size()));
}

// A stroke much longer than wide has about twice its length as perimeter, so twice the area over
// the perimeter comes near its width: a bar of 100 by 4 gives 800 / 208, or 3.8.
double group_stroke_ratio(const CHAR_GROUP& group) {
  const float perimeter = weighted_perimeter(group);
  return perimeter > 0 ? 2 * std::abs(ink_area(group)) / perimeter : 0;
}

RunWidths group_run_width_stats(const CHAR_GROUP& group, Axis lines) {
  const Axis down = cross_axis(lines);
  const int first = low_side(group.box, down), end = high_side(group.box, down);
  const SCANLINE_TABLE table = scanline_table_from_outlines(group.outlines, first, end, lines);
  std::vector<int> widths;
  for (int line = first; line < end; ++line) {
    const std::span<const int16_t> ends = table.row(line);
    // The ends alternate between the start and the stop of a run, so stepping by two skips the
    // white gaps.
    for (std::size_t i = 1; i < ends.size(); i += 2) widths.push_back(ends[i] - ends[i - 1]);
  }
  if (widths.empty()) return {};
  std::ranges::sort(widths);
  // Wide runs are those along a stroke, and the narrowest lie at its ends.
  const auto from = widths.begin() + widths.size() / 4, to = widths.begin() + widths.size() / 3 + 1;
  // The mean is taken from a quarter to just past a third of the sorted widths: of 12 widths,
  // those at index 3 and 4. The added 1 keeps the range from being empty, even for a single run.
  const double mean = std::accumulate(from, to, 0.0) / (to - from);
  // The tolerance is 15 percent but at least one pixel: a mean of 4 accepts 3 to 5, a mean of 20
  // accepts 17 to 23.
  const double least = std::min(0.85 * mean, mean - 1), most = std::max(1.15 * mean, mean + 1);
  const auto count = std::ranges::count_if(widths, [=](int width) { return least <= width && width <= most; });
  return {mean, static_cast<double>(count) / widths.size()};
}

double group_stroke_depth_ratio(const CHAR_GROUP& group) {
  const I2BOX& box = group.box;
  if (box.is_empty()) return 0;
  std::vector<uint8_t> buffer;
  const int deepest = distance_peak(scanline_table_from_outlines(group.outlines, box.top, box.bottom), box, buffer);
  // Twice the greatest depth stands for the stroke's width: a box 24 high with a depth of 3 gives
  // 24 / 6 = 4.
  return deepest > 0 ? std::max(box.width(), box.height()) / (2.0 * deepest) : 0;
}

// Counts direct children only; outlines nested deeper are left out.
int group_inner_outline_count(const CHAR_GROUP& group) {
  return sum_over<int>(group, [](const POLY_STEP& outline) { return static_cast<int>(outline.children.size()); });
}

int group_upper_reference_row(CHAR_GROUP& group) {
  return reference_row(group, group.upper_reference_row, upper_edge_row, group.box.top);
}
int group_lower_reference_row(CHAR_GROUP& group) {
  return reference_row(group, group.lower_reference_row, lower_edge_row, group.box.bottom);
}

// The box sides count as two more vertices, so a group without steps gives the middle of its box.
// With sides 10 and 20 and 8 steps of mean 14, the result is (30 + 112) / 10 = 14.2.
double group_mean_outline_measure(const CHAR_GROUP& group) {
  double columns = group.box.left + group.box.right;
  double steps = 2;
  for (const POLY_STEP* outline : group.outlines) {
    if (outline->step_count == 0) continue;
    columns += outline->mean_vertex_x() * outline->step_count;
    steps += outline->step_count;
  }
  return columns / steps;
}

I2COORD group_point(const CHAR_GROUP& group) {
  POLY_STEP* outline = group.outlines.front();
  return outline ? outline->interior_point() : group.box.centre();
}

void group_vertical_extent_in_columns(const CHAR_GROUP& group, int x0, int x1, I2BOX& box) {
  for (const POLY_STEP* outline : group.outlines) {
    I2BOX extent = outline->box;
    if (extent.right < x0 || extent.left > x1) continue;
    // An outline wholly inside the columns adds its box as it is. One that crosses a limit starts
    // from an empty box, so that nothing outside the columns is joined.
    if (extent.left < x0 || extent.right > x1) {
      extent = I2BOX();
      outline->vertical_extent_in_columns(x0, x1, extent);
    }
    box |= extent;
  }
}

void group_horizontal_extent_in_rows(const CHAR_GROUP& group, int y0, int y1, I2BOX& box) {
  for (const POLY_STEP* outline : group.outlines) {
    I2BOX extent = outline->box;
    if (extent.bottom < y0 || extent.top > y1) continue;
    if (extent.top < y0 || extent.bottom > y1) {
      extent = I2BOX();
      outline->horizontal_extent_in_rows(y0, y1, extent, outline->box.left, outline->box.right);
    }
    box |= extent;
  }
}

// Compares the outlines pair by pair and stops at distance 0, which nothing can beat. `here` lies
// on `group` and `there` on `other`; if either has no outlines, `square` keeps its largest value.
OutlineDistance group_outline_distance(const CHAR_GROUP& group, const CHAR_GROUP& other) {
  OutlineDistance nearest;
  if (&group == &other) nearest.square = 0;
  for (const POLY_STEP* outline : group.outlines) {
    for (const POLY_STEP* neighbour : other.outlines) {
      if (nearest.square == 0) return nearest;
      OutlineDistance found;
      found.square = outline->nearest_vertices(*neighbour, &found.here, &found.there);
      if (found.square < nearest.square) nearest = found;
    }
  }
  return nearest;
}

namespace {

/// Distances from the line through the page's corner in a direction.
struct DistanceRange {
  // The bounds start the wrong way round so that the first outline replaces both; a group without
  // outlines keeps them so.
  double min = 32767;
  double max = -32767;
};
DistanceRange distance_range(const CHAR_GROUP& group, I2COORD direction) {
  const double length = std::hypot(direction.x, direction.y);
  DistanceRange range;
  for (const POLY_STEP* outline : group.outlines) {
    const VALUE_RANGE across = outline->projection_range(direction);
    // The direction may have any length but zero, since dividing by it turns projections into
    // distances.
    range.min = std::min(range.min, across.min / length);
    range.max = std::max(range.max, across.max / length);
  }
  return range;
}

}  // namespace

// Takes the far edge of `group` from the near edge of `other`, so the order of the two matters and
// overlapping ranges give a negative gap.
int group_centre_gap(const CHAR_GROUP& group, const CHAR_GROUP& other, I2COORD direction) {
  if (&group == &other) return 0;
  return trunc_plus_half(distance_range(other, -direction).min - distance_range(group, -direction).max);
}

int group_row_gap(const CHAR_GROUP& group, const CHAR_GROUP& other) {
  constexpr int kNone = 32767;
  if (&group == &other) return 0;
  if (group.box.v_overlap(other.box) <= 0) return kNone;
  const int top = std::min(group.box.top, other.box.top), bottom = std::max(group.box.bottom, other.box.bottom);
  // One entry for each row from `top` on. A row that neither group reaches gives 32767 + 32767 =
  // 65534 and so can't lower the gap.
  std::vector<int> left(bottom - top, kNone), right(bottom - top, -kNone);
  for (const POLY_STEP* outline : other.outlines) outline->left_profile(top, left);
  for (const POLY_STEP* outline : group.outlines) outline->right_profile(top, right);
  int gap = kNone;
  for (std::size_t i = 0; i < left.size(); ++i) gap = std::min(gap, left[i] - right[i]);
  return gap;
}

int group_vertical_centre_compare(const CHAR_GROUP* a, const CHAR_GROUP* b) {
  // Top plus bottom is twice the centre, which compares centres without losing half rows.
  return a->box.top + a->box.bottom - b->box.top - b->box.bottom;
}

// With a factor of 32, a bar of 5 by 1 passes, as 5 * 32 = 160 reaches 12 * 12 = 144, while one of
// 6 by 1 fails with 192 against 196.
bool is_compact_shape(int area, int perimeter) {
  return dblmuldbl(std::abs(area), compact_factor) >= dblmuldbl(perimeter, perimeter);
}
bool group_is_compact(const CHAR_GROUP& group) { return is_compact_shape(group_area(group), group_perimeter(group)); }

bool group_is_complex_alnum(const CHAR_GROUP& group) {
  const CHAR_RESULT* result = result_list_find_single(group.starting_results);
  const CHOICE* choice = result ? result->choices.front() : nullptr;
  if (!choice) return false;
  const char16_t code = choice->codes[0];
  // These are thin by nature: a plain bar of 8 by 1 already has a compactness of 324 / 128, about
  // 2.5, and would pass the test below.
  const bool is_plain_stroke = code == u'1' || code == u'I' || code == u'l';
  return !is_plain_stroke && ChrUIsAlNum(code) && group_compactness(group) > 2.0f;
}

int group_halves_measure(const CHAR_GROUP& group, int a, int b) {
  const POLY_STEP* outline = group.outlines.front();
  return outline ? outline->row_run_width(group.box, a, b) : 0;
}

// Compares the top third with the bottom third. The rate is a percentage: at 120, widths of 10
// above and 13 below give -1, as 1300 exceeds 1200, but 10 and 12 give 0.
int group_quote_orientation(const CHAR_GROUP& group) {
  const int above = group_halves_measure(group, 1, 2);
  const int below = group_halves_measure(group, 2, 1);
  const int rate = sts_quoteWiderPartRate;
  if (above < below) return below * 100 > rate * above ? -1 : 0;
  return above * 100 > rate * below ? 1 : 0;
}

}  // namespace tevk
