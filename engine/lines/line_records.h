#pragma once
// Edges of rule lines: straight runs of outline steps, and the lines that they form.
// They are kept by the direction in which the outline runs along them. Ink lies to the left of a run under a root that
// isn't a hole: the upper edge of a horizontal stroke runs west, its lower edge east, its left edge south.
#include <array>
#include <cstdlib>
#include <memory>
#include <vector>

#include "engine/model/outlines/chain_outline.h"
#include "host/base/geometry.h"
#include "host/base/list.h"
#include "host/base/recycled.h"

namespace tevk {

class MANWIN;
class OUTLINE_SEGMENT;
class PIXELS;
struct SEGMENT_LINE;

/// The long edges of one stroke run in opposite directions.
constexpr Direction opposite(Direction d) { return static_cast<Direction>(d ^ 2); }
constexpr bool is_horizontal(Direction d) { return (d & 1) == 0; }
/// A point's place in a direction, which grows the further one goes in it.
constexpr int along(Direction d, I2COORD p) { return kStepX[d] * p.x + kStepY[d] * p.y; }
constexpr float along(Direction d, F4COORD p) { return kStepX[d] * p.x + kStepY[d] * p.y; }
/// A point's place across a direction: its row for horizontal ones, its column for vertical ones.
constexpr int across(Direction d, I2COORD p) { return is_horizontal(d) ? p.y : p.x; }
constexpr float across(Direction d, F4COORD p) { return is_horizontal(d) ? p.y : p.x; }
/// Its column for horizontal directions, its row for vertical ones, whichever way they run.
constexpr float along_axis(Direction d, F4COORD p) { return is_horizontal(d) ? p.x : p.y; }
/// Where a point lies across a direction once the slope of its lines is taken out.
constexpr float offset_across(Direction d, F4COORD p, float slope) { return across(d, p) - along_axis(d, p) * slope; }
constexpr F4COORD axis_point(Direction d, float along_axis, float across) {
  return is_horizontal(d) ? F4COORD(along_axis, across) : F4COORD(across, along_axis);
}

constexpr double kMaxLineThickness = 25.0;  // pixels
// Of vertical runs; those of horizontal ones depend on the resolution and stand in the work record.
constexpr double kVerticalTolerance = 2.25;
constexpr double kVerticalDistance = 3.0;
constexpr int kAveragedPoints = 10;  // of the outline, for the fitted end of a run

/// One run of an outline. Its indices count steps; they go round with the outline, but an end at the outline's start
/// is its step count, never 0.
struct LINE_SEGMENT : DLIST_PTR, Recycled<LINE_SEGMENT> {
  I2COORD start;
  I2COORD end;
  F4COORD start_f;  // of the fitted run
  F4COORD end_f;
  POLY_STEP* outline = nullptr;
  SEGMENT_LINE* line = nullptr;  // that holds it; null until the runs are clustered
  float offset = 0;              // place across the run once the page's slope is taken out; grows downwards and right
  int start_index = 0;
  int end_index = 0;  // of the step behind the run

  /// How far it goes in the direction.
  int extent(Direction d) const { return along(d, end - start); }
};

/// One edge of a rule line, or what may become one.
struct SEGMENT_LINE : DLIST_PTR, Recycled<SEGMENT_LINE> {
  SEGMENT_LINE() = default;
  SEGMENT_LINE(const SEGMENT_LINE&) = delete;
  ~SEGMENT_LINE();

  I2COORD start;
  I2COORD end;
  F4COORD start_f;
  F4COORD end_f;
  I2BOX box;
  SEGMENT_LINE* partner = nullptr;  // the opposite edge
  int length = 0;                   // of its segments together
  float offset = 0;                 // weighted mean of theirs
  float fill = 0;                   // share of the line that they cover
  DLIST<LINE_SEGMENT> segments;     // owned, in the line's direction
  SLIST<OUTLINE_SEGMENT> pieces;    // owned; cut from the outlines for this line
  bool candidate = false;           // accepted as an edge so far
  bool was_candidate = false;       // before the edges were paired
  bool on_root = false;             // lies on the outline that was searched
};

void free_line_segment_list(DLIST<LINE_SEGMENT>& segments);
void free_segment_line_list(DLIST<SEGMENT_LINE>& lines);

/// For lines that stay when their outlines are deleted.
void forget_outlines(SEGMENT_LINE& line);

/// Where a line passes a place along its axis.
F4COORD point_on_line(Direction d, const SEGMENT_LINE& line, float place);

/// How far two points lie along a direction, times its length.
constexpr std::array<float, 2> project_point_pair(F4COORD a, F4COORD b, F4COORD direction) {
  return {F4COORD::dot(a, direction), F4COORD::dot(b, direction)};
}

/// The larger extent of a run or a line.
template <class Run>
int line_segment_length(const Run& run) {
  const I2COORD way = run.end - run.start;
  return std::max(std::abs(way.x), std::abs(way.y));
}

/// Edges by direction.
using SegmentLines = std::array<DLIST<SEGMENT_LINE>, 4>;

// Changes to a line of direction d.
/// Puts the line where the segment lies.
void place_on_segment(SEGMENT_LINE& line, const LINE_SEGMENT& segment);
/// Moves the other line's segments into this one; the other is left empty.
void absorb_segment_line(SEGMENT_LINE& line, SEGMENT_LINE& other);
void add_segment_to_line(Direction d, SEGMENT_LINE& line, LINE_SEGMENT* segment);
/// Drops the first or the last segment and shortens the line.
void remove_end_segment(Direction d, SEGMENT_LINE& line, LINE_SEGMENT* segment);
/// Widens a segment of the line over another one, which the caller then drops.
void absorb_segment(SEGMENT_LINE& line, LINE_SEGMENT& segment, const LINE_SEGMENT& other);
void recompute_line_length(Direction d, SEGMENT_LINE& line);
/// Sets the line's offset to the mean of its segments', each weighted by its extent.
void average_line_offset(Direction d, SEGMENT_LINE& line);

// Orders for `DLIST::sort`.
int compare_lines_by_offset(const SEGMENT_LINE* a, const SEGMENT_LINE* b);
int compare_segments_by_outline(const LINE_SEGMENT* a, const LINE_SEGMENT* b);
/// By where they start, in the line's direction.
int compare_segments_along(Direction d, const LINE_SEGMENT* a, const LINE_SEGMENT* b);

/// Rows or columns of which the lines share a slope.
constexpr int kBandSize = 32;

/// What the search for edges on one image shares.
struct TOUCHCHAR_WORK {
  explicit TOUCHCHAR_WORK(const PIXELS& image);
  ~TOUCHCHAR_WORK();

  const PIXELS* image;
  // Slope of the lines in each band, and in one behind the last, as a weighted sum (x) and its weight (y).
  std::vector<F4COORD> row_bands;
  std::vector<F4COORD> column_bands;
  double trace_tolerance;   // pixels that a horizontal run may stray
  double cluster_distance;  // pixels between runs of one line
  int nesting = 0;          // how many outlines around the present one are being taken apart
  /// Show how edges are parted from characters, each for one more quarter turn of the page, when that is asked for.
  std::array<std::unique_ptr<MANWIN>, 4> pass_windows;

  /// The bands that lines of the direction lie across.
  const std::vector<F4COORD>& bands(Direction d) const { return is_horizontal(d) ? row_bands : column_bands; }
  /// How much lines of the direction stray across for each pixel along their axis, at a place across it.
  float slope(Direction d, float place) const;
};

}  // namespace tevk
