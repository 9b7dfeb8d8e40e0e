/*
 * Keeps edge lines consistent while segments are added, merged, widened or removed. A line stores
 * sums and ends derived from its segments, so the functions here change the list and those values
 * together, though not every function refreshes every value. Ends exist twice, as whole pixels and
 * as fitted positions, and positions are compared by projecting them on the line's direction.
 * Segments stay sorted along that direction, which the removal of end segments relies on.
 */
#include "engine/lines/line_records.h"

#include <cstdlib>
#include <functional>
#include <tuple>

#include "engine/model/cuts/outline_segment.h"

namespace tevk {

namespace {

/// Puts segments into a line in its order. Each search goes on from where the last one ended.
class SegmentInserter {
 public:
  // Segments given to one inserter must come in the line's order, because the search doesn't go
  // back. An empty line starts with no position, and its first segment then becomes it.
  explicit SegmentInserter(SEGMENT_LINE& line) : line_(line), at_(line.segments.front()) {}

  void insert(LINE_SEGMENT* segment) {
    segment->line = &line_;
    while (at_) {
      // A segment that starts at the same place as another one goes before it.
      if (!starts_behind(*segment, *at_)) {
        DLIST_ITERATOR<LINE_SEGMENT>(line_.segments, at_).insert(segment);
        return;
      }
      LINE_SEGMENT* next = line_.segments.next_of(at_);
      if (!next) break;
      at_ = next;
    }
    line_.segments.append_at_end(segment);
    if (!at_) at_ = segment;
  }

 private:
  static bool starts_behind(const LINE_SEGMENT& segment, const LINE_SEGMENT& other) {
    return F4COORD::dot(other.end_f - other.start_f, segment.start_f - other.start_f) > 0;
  }

  SEGMENT_LINE& line_;
  LINE_SEGMENT* at_;
};

/// Moves the ends of a line out to those of a run, or of another line.
template <class Run>
void extend_line(SEGMENT_LINE& line, const Run& run) {
  // Taken before either end moves, so that both tests use the same direction. Pixel and fitted
  // ends are replaced together and go on describing the same point.
  const F4COORD direction = line.end_f - line.start_f;
  const F4COORD origin = line.start_f;
  if (F4COORD::dot(direction, run.start_f - origin) < 0) {
    line.start = run.start;
    line.start_f = run.start_f;
  }
  if (F4COORD::dot(direction, run.end_f - line.end_f) > 0) {
    line.end = run.end;
    line.end_f = run.end_f;
  }
}

}  // namespace

SEGMENT_LINE::~SEGMENT_LINE() {
  free_line_segment_list(segments);
  free_outline_segments(pieces);
}

void free_line_segment_list(DLIST<LINE_SEGMENT>& segments) {
  while (LINE_SEGMENT* segment = segments.pop_front()) delete segment;
}
void free_segment_line_list(DLIST<SEGMENT_LINE>& lines) {
  while (SEGMENT_LINE* line = lines.pop_front()) delete line;
}

void forget_outlines(SEGMENT_LINE& line) {
  for (LINE_SEGMENT* segment : line.segments) segment->outline = nullptr;
}

F4COORD point_on_line(Direction d, const SEGMENT_LINE& line, float place) {
  const F4COORD way = line.end_f - line.start_f;
  // The line needs some extent along its axis, or this divides by zero. For a horizontal line from
  // (100, 50) to (200, 54), the slope is 0.04 and place 150 gives (150, 52).
  const float slope = across(d, way) / along_axis(d, way);
  return axis_point(d, place, across(d, line.start_f) + (place - along_axis(d, line.start_f)) * slope);
}

void absorb_segment_line(SEGMENT_LINE& line, SEGMENT_LINE& other) {
  // Only length, ends and box are brought up to date; `offset` and `fill` keep their old values.
  line.length += other.length;
  extend_line(line, other);
  line.box |= other.box;
  SegmentInserter inserter(line);
  while (LINE_SEGMENT* segment = other.segments.pop_front()) inserter.insert(segment);
}

void add_segment_to_line(Direction d, SEGMENT_LINE& line, LINE_SEGMENT* segment) {
  extend_line(line, *segment);
  const int added = line_segment_length(*segment);
  const int before = line.length;
  line.length += added;
  // Uses the ends as `extend_line` has just left them. A length of 40 over a reach of 50 gives a
  // fill of 0.8.
  if (int reach = along(d, line.end - line.start)) line.fill = static_cast<float>(line.length) / reach;
  // Weighted by length: 30 pixels at offset 10 and 10 more at offset 14 give (140 + 300) / 40 =
  // 11.
  if (line.length) line.offset = (added * segment->offset + before * line.offset) / line.length;
  line.box |= I2BOX(segment->start, segment->end);
  SegmentInserter(line).insert(segment);
}

void remove_end_segment(Direction d, SEGMENT_LINE& line, LINE_SEGMENT* segment) {
  // The last remaining segment is kept and not deleted, so the line doesn't become empty. In other
  // cases the caller's pointer is dead afterwards.
  if (line.segments.size() == 1) return;
  // Both must be asked before the removal, which changes the front and back of the list.
  const bool was_first = segment == line.segments.front();
  const bool was_last = segment == line.segments.back();
  line.segments.remove(segment);
  delete segment;
  if (was_first) {
    line.start = line.segments.front()->start;
    line.start_f = line.segments.front()->start_f;
  } else if (was_last) {
    line.end = line.segments.back()->end;
    line.end_f = line.segments.back()->end_f;
  }
  line.length = 0;
  for (const LINE_SEGMENT* left : line.segments) line.length += std::abs(left->extent(d));
  average_line_offset(d, line);
}

void absorb_segment(SEGMENT_LINE& line, LINE_SEGMENT& segment, const LINE_SEGMENT& other) {
  // The line only lends its direction. Fitted ends are chosen by projection, pixel ends by step
  // index, so the two may come from different segments; the indices can be compared only when both
  // are runs of one outline.
  const F4COORD direction = line.end_f - line.start_f;
  if (F4COORD::dot(direction, other.start_f) < F4COORD::dot(direction, segment.start_f)) {
    segment.start_f = other.start_f;
  }
  if (F4COORD::dot(direction, other.end_f) > F4COORD::dot(direction, segment.end_f)) segment.end_f = other.end_f;
  if (other.start_index < segment.start_index) {
    segment.start_index = other.start_index;
    segment.start = other.start;
  }
  if (other.end_index > segment.end_index) {
    segment.end_index = other.end_index;
    segment.end = other.end;
  }
}

void place_on_segment(SEGMENT_LINE& line, const LINE_SEGMENT& segment) {
  line.start = segment.start;
  line.end = segment.end;
  line.start_f = segment.start_f;
  line.end_f = segment.end_f;
  line.box = I2BOX(segment.start, segment.end);
}

void recompute_line_length(Direction d, SEGMENT_LINE& line) {
  line.length = 0;
  // Extents are signed here, so a segment that runs against the direction shortens the sum.
  for (const LINE_SEGMENT* segment : line.segments) line.length += segment->extent(d);
}

void average_line_offset(Direction d, SEGMENT_LINE& line) {
  int weight = 0;
  float sum = 0;
  for (const LINE_SEGMENT* segment : line.segments) {
    const int extent = std::abs(segment->extent(d));
    weight += extent;
    sum += extent * segment->offset;
  }
  // Without any extent the old offset stays.
  if (weight > 0) line.offset = sum / weight;
}

int compare_lines_by_offset(const SEGMENT_LINE* a, const SEGMENT_LINE* b) {
  // Compares instead of subtracting, since a difference such as 0.4 would become 0 as an int.
  return a->offset < b->offset ? -1 : a->offset > b->offset;
}

int compare_segments_by_outline(const LINE_SEGMENT* a, const LINE_SEGMENT* b) {
  if (a->outline == b->outline) {
    return a->start_index != b->start_index ? a->start_index - b->start_index : a->end_index - b->end_index;
  }
  // Different outlines are ordered by box, area and depth, so the order follows the image and not
  // memory addresses. The address decides only when these are equal, and keeps the segments of
  // each outline together. Both outlines must be set here.
  auto place = [](const POLY_STEP& outline) {
    const I2BOX& box = outline.box;
    return std::tuple(box.top, box.left, box.bottom, box.right, std::abs(outline.area), outline.depth);
  };
  const auto place_a = place(*a->outline);
  const auto place_b = place(*b->outline);
  if (place_a != place_b) return place_a < place_b ? -1 : 1;
  return std::less<>()(a->outline, b->outline) ? -1 : 1;
}

int compare_segments_along(Direction d, const LINE_SEGMENT* a, const LINE_SEGMENT* b) {
  return along(d, a->start) - along(d, b->start);
}

}  // namespace tevk
