/*
 * Cuts back the runs of a line and of its opposite edge, so that runs of one edge don't overlap
 * along it and the two edges begin and end at about the same places. The runs are sorted along a
 * direction, surplus ones are deleted, and a run that sticks out is shortened vertex by vertex on
 * its outline. The edges run in opposite directions, so the start of one is held against the end
 * of the other; the far end needs a second call with the roles swapped.
 */
#include <cstdlib>

#include "engine/lines/cutting/pair_tidying.h"
#include "engine/lines/edges/outline_vertex.h"

namespace tevk {
namespace {

void drop_segment(DLIST<LINE_SEGMENT>& segments, LINE_SEGMENT* segment) {
  segments.remove(segment);
  delete segment;
}

void sort_along(Direction d, DLIST<LINE_SEGMENT>& segments) {
  segments.sort([d](const LINE_SEGMENT* a, const LINE_SEGMENT* b) { return compare_segments_along(d, a, b); });
}

// The foot of the perpendicular from the point to the fitted line: with ends (0,0) and (100,0),
// the point (30,4) gives 3000 / 10000 of the way, so (30,0). The fitted ends must differ, as their
// squared distance is the divisor.
F4COORD project(F4COORD point, const SEGMENT_LINE& line) {
  const F4COORD way = line.end_f - line.start_f;
  return line.start_f + way * (F4COORD::dot(point - line.start_f, way) / F4COORD::dot(way, way));
}

/// The two sides of a point on a line: what lies ahead of it and what behind, within 45 degrees.
class Waypoint {
 public:
  Waypoint(I2COORD point, I2COORD direction) : point_(point), direction_(direction) {}

  // Both products carry the length of the direction, so it needn't be normalised. From (100,50)
  // with direction (200,0), the point (110,55) has 2000 against 1000 and is ahead; (110,62) has
  // 2000 against 2400 and is neither.
  bool is_ahead(I2COORD p) const { return advance(p) > aside(p); }
  bool is_behind(I2COORD p) const { return advance(p) < -aside(p); }

 private:
  int advance(I2COORD p) const { return (p.x - point_.x) * direction_.x + (p.y - point_.y) * direction_.y; }
  int aside(I2COORD p) const { return std::abs((p.y - point_.y) * direction_.x - (p.x - point_.x) * direction_.y); }

  I2COORD point_;
  I2COORD direction_;
};

/// Shortens the opposite edge, which ends behind the line's start.
void trim_partner_end(Direction d, const Waypoint& line_start, SEGMENT_LINE& partner) {
  DLIST<LINE_SEGMENT>& segments = partner.segments;
  sort_along(d, segments);
  LINE_SEGMENT* last = segments.front();  // it runs the other way
  while (line_start.is_behind(last->start)) {
    const LINE_SEGMENT* next = segments.next_of(last);
    // The only run left is kept even if it lies behind, so the list never becomes empty here.
    if (!next) return;
    if (line_start.is_ahead(next->end)) return;
    drop_segment(segments, last);
    last = segments.front();
  }
  OutlineVertex end = end_of(*last);
  while (end.index() > last->start_index && line_start.is_behind(end.point())) end.backward();
  set_end(*last, end);
  partner.end = last->end;
  partner.end_f = last->end_f = project(last->end, partner);
}

/// Shortens the line, which starts before the opposite edge ends.
void trim_line_start(Direction d, const Waypoint& partner_end, SEGMENT_LINE& line) {
  DLIST<LINE_SEGMENT>& segments = line.segments;
  sort_along(d, segments);
  LINE_SEGMENT* first = segments.front();
  while (partner_end.is_behind(first->end)) {
    const LINE_SEGMENT* next = segments.next_of(first);
    if (!next) return;
    if (partner_end.is_ahead(next->start)) return;
    drop_segment(segments, first);
    first = segments.front();
  }
  OutlineVertex start = start_of(*first);
  const int end = end_of(*first).index();
  while (start.index() < end && partner_end.is_behind(start.point())) start.forward();
  set_start(*first, start);
  line.start = first->start;
  line.start_f = first->start_f = project(first->start, line);
}

}  // namespace

void prune_segments_across(const TOUCHCHAR_WORK& work, Direction d, SEGMENT_LINE& line) {
  DLIST<LINE_SEGMENT>& segments = line.segments;
  sort_along(d, segments);
  LINE_SEGMENT* segment = segments.front();
  // A run that ends at 120 makes one from 110 to 150 begin at 120, and deletes one from 105 to
  // 118. After a deletion `segment` stays, to be held against the run that follows.
  while (LINE_SEGMENT* next = segment ? segments.next_of(segment) : nullptr) {
    const int free_from = along(d, segment->end);
    if (along(d, next->start) >= free_from) {
      segment = next;
      continue;
    }
    OutlineVertex start = start_of(*next);
    const int end = end_of(*next).index();
    while (start.index() < end && along(d, start.point()) < free_from) start.forward();
    if (start.index() >= end) {
      drop_segment(segments, next);
      continue;
    }
    set_start(*next, start);
    next->offset = offset_across(d, next->start, work.slope(d, across(d, next->start)));
    next->start_f = point_on_line(d, line, along_axis(d, next->start));
    segment = next;
  }
}

void prune_segments_along(Direction d, SEGMENT_LINE& line) {
  SEGMENT_LINE& partner = *line.partner;
  if (line.segments.empty() || partner.segments.empty()) return;
  const I2COORD way = line.end - line.start;
  // With a line of zero length nothing is ahead or behind, so both edges stay as they are.
  const Waypoint line_start(line.start, way);
  if (line_start.is_behind(partner.end)) {
    trim_partner_end(d, line_start, partner);
  } else if (line_start.is_ahead(partner.end)) {
    trim_line_start(d, Waypoint(partner.end, way), line);
  }
}

}  // namespace tevk
