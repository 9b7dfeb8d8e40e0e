#include "engine/lines/edges/band_slopes.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <span>

#include "engine/lines/edges/outline_vertex.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

// A run is examined for straightness when it is longer than the one and strays no more than the other.
constexpr int kMinExamined = 30;
constexpr int kMaxStray = 2;
constexpr int kShortStretch = 5;  // steps
constexpr int kLongStretch = 30;
// Shares of a run that must lie on one row, in long and in any stretches, and shares of all runs that must be so.
constexpr double kLongShare = 0.6;
constexpr double kShortShare = 0.7;
constexpr double kLongShareOfAll = 0.7;
constexpr double kShortShareOfAll = 0.85;

constexpr float kBandReach = 25;  // squared bands at which a run's weight is halved

struct StraightSteps {
  int in_long = 0;
  int in_short = 0;
};

/// The steps of a run that lie on one row or column in stretches, for the first such row where they are many.
StraightSteps straight_steps(Direction d, const LINE_SEGMENT& segment) {
  std::array<StraightSteps, kMaxStray + 1> rows;
  const int first_row = std::min(across(d, segment.start), across(d, segment.end));
  const int end = segment.end_index == 0 ? segment.outline->step_count : segment.end_index;
  int stretch = 0;
  auto close_stretch = [&](I2COORD point) {
    const int row = across(d, point) - first_row;
    if (row >= 0 && row <= kMaxStray) {
      if (stretch > kLongStretch) rows[row].in_long += stretch;
      if (stretch > kShortStretch) rows[row].in_short += stretch;
    }
    stretch = 0;
  };
  OutlineVertex at(*segment.outline, segment.start_index, segment.start);
  for (; at.index() < end; at.forward()) {
    if (at.leaving_code() == d) {
      ++stretch;
    } else {
      close_stretch(at.point());
    }
  }
  close_stretch(at.point());

  const int length = std::abs(segment.extent(d));
  for (const StraightSteps& row : rows) {
    if (row.in_long > kLongShare * length && row.in_short > kShortShare * length) return row;
  }
  return {};
}

/// Whether nearly all runs keep to single rows and columns, as on drawn pages.
bool segments_axis_aligned(const LineSegments& segments) {
  int total = 0;
  StraightSteps straight;
  CancelPoll poll;
  for (Direction d : {EAST, NORTH, WEST, SOUTH}) {
    for (const LINE_SEGMENT* segment : segments[d]) {
      if (poll.is_cancelled()) return false;
      const int length = std::abs(segment->extent(d));
      total += length;
      if (length <= kMinExamined) continue;
      if (std::abs(across(d, segment->end) - across(d, segment->start)) > kMaxStray) continue;
      const StraightSteps steps = straight_steps(d, *segment);
      straight.in_long += steps.in_long;
      straight.in_short += steps.in_short;
    }
  }
  return straight.in_long > kLongShareOfAll * total && straight.in_short > kShortShareOfAll * total;
}

struct SlopeSum {
  F4COORD way;           // of all runs together
  int counted_runs = 0;  // that told the bands their slope
};

/// Lets the long runs tell their slope to the bands, the nearest ones most. `first` is the first band's number.
SlopeSum accumulate_band_slopes(const DLIST<LINE_SEGMENT>& segments, std::span<F4COORD> bands, int first) {
  SlopeSum sum;
  CancelPoll poll;
  for (const LINE_SEGMENT* segment : segments) {
    if (poll.is_cancelled()) break;
    const F4COORD way = segment->end_f - segment->start_f;
    sum.way += way;
    const Direction axis = std::abs(way.y) <= std::abs(way.x) ? EAST : SOUTH;
    const float extent = std::abs(along_axis(axis, way));
    if (extent <= kLongRun) continue;
    ++sum.counted_runs;
    const float slope = across(axis, way) / along_axis(axis, way);
    const float twice_middle = across(axis, segment->start_f) + across(axis, segment->end_f);
    const int own_band = static_cast<int>((twice_middle + 0.5F) * 0.5F) / kBandSize;
    for (int i = 0; i < static_cast<int>(bands.size()); ++i) {
      const int distance = first + i - own_band;
      const float weight = extent / (static_cast<float>(distance * distance) / kBandReach + 1);
      bands[i] += F4COORD(weight * slope, weight);
    }
  }
  return sum;
}

/// Fills the bands between two places across the direction from the runs that go in it and against it.
void fill_bands(Direction d, bool aligned, const LineSegments& segments, int from, int to,
                std::vector<F4COORD>& all_bands) {
  const int last = static_cast<int>(all_bands.size()) - 1;
  const int first = std::clamp(from / kBandSize, 0, last);
  const int end = std::clamp(to / kBandSize, first, last) + 1;
  const std::span<F4COORD> bands(all_bands.begin() + first, all_bands.begin() + end);
  std::ranges::fill(bands, F4COORD(0, aligned ? 1 : 0));
  if (aligned) return;
  const SlopeSum there = accumulate_band_slopes(segments[d], bands, first);
  const SlopeSum back = accumulate_band_slopes(segments[opposite(d)], bands, first);
  if (there.counted_runs + back.counted_runs > 0) return;
  const F4COORD way = there.way - back.way;
  const float length = along_axis(d, way);
  std::ranges::fill(bands, F4COORD(length == 0 ? 0 : across(d, way) / length, 1));
}

/// Where the middle of a run or line lies across the direction.
template <class Run>
float middle_offset(Direction d, const Run& run, float slope) {
  return (offset_across(d, run.end_f, slope) + offset_across(d, run.start_f, slope)) / 2;
}

/// Turns each run about its middle to the slope of its band.
void straighten_segments(const TOUCHCHAR_WORK& work, Direction d, DLIST<LINE_SEGMENT>& segments) {
  for (LINE_SEGMENT* segment : segments) {
    const float slope = work.slope(d, (across(d, segment->start_f) + across(d, segment->end_f)) / 2);
    const F4COORD way = segment->end_f - segment->start_f;
    const float turn = (along_axis(d, way) * slope - across(d, way)) / 2;
    segment->start_f -= axis_point(d, 0, turn);
    segment->end_f += axis_point(d, 0, turn);
    segment->offset = middle_offset(d, *segment, slope);
  }
}

}  // namespace

void estimate_band_slopes(TOUCHCHAR_WORK& work, const I2BOX& area, LineSegments& segments) {
  const bool aligned = segments_axis_aligned(segments);
  fill_bands(EAST, aligned, segments, area.top, area.bottom, work.row_bands);
  fill_bands(NORTH, aligned, segments, area.left, area.right, work.column_bands);
  for (Direction d : {EAST, NORTH, WEST, SOUTH}) straighten_segments(work, d, segments[d]);
}

void set_line_offsets(const TOUCHCHAR_WORK& work, Direction d, DLIST<SEGMENT_LINE>& lines) {
  for (SEGMENT_LINE* line : lines) {
    const float slope = work.slope(d, (across(d, line->start_f) + across(d, line->end_f)) / 2);
    line->offset = middle_offset(d, *line, slope);
  }
}

}  // namespace tevk
