// Which lines of runs may be the edges of rules.
#include <cmath>
#include <cstdlib>

#include "engine/lines/edges/edge_pairing.h"
#include "engine/lines/edges/outline_stretches.h"
#include "engine/lines/edges/outline_vertex.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

constinit FLOAT_THRESHOLD least_fill{0.2F};
constinit INT_THRESHOLD long_segment{150};      // pixels; kept alone when its line is refused
constinit DOUBLE_THRESHOLD root_distance{5.0};  // pixels

constexpr int kMinRest = 150;  // pixels of runs behind a kept one that make a line of their own

// A root that is itself little more than a line.
constexpr int kThinRoot = 15;
constexpr double kSolidShare = 0.98;

/// Drops the shorter of two runs that overlap.
void drop_overlapping_segments(Direction d, SEGMENT_LINE& line) {
  LINE_SEGMENT* segment = line.segments.front();
  while (LINE_SEGMENT* next = segment ? line.segments.next_of(segment) : nullptr) {
    if (along(d, next->start) > along(d, segment->start) && along(d, next->end) > along(d, segment->end)) {
      segment = next;
      continue;
    }
    const bool keeps_first = segment->extent(d) >= next->extent(d);
    LINE_SEGMENT* shorter = keeps_first ? next : segment;
    if (!keeps_first) segment = next;
    line.segments.remove(shorter);
    delete shorter;
  }
}

/// The side of a line on which its ink lies, and how far outlines may stray there.
class InkSide {
 public:
  InkSide(const SEGMENT_LINE& line, const POLY_STEP& root, float squared_distance) : origin_(line.start_f) {
    direction_ = line.end_f - line.start_f;
    if (root.test_flag(NodeFlag::hole)) direction_ *= -1;
    limit_ = F4COORD::dot(direction_, direction_) * squared_distance;
  }

  bool contains(I2COORD p) const { return distance(p) > 0; }
  bool strays(I2COORD p) const {
    const float c = distance(p);
    return c > 0 && c * c > limit_;
  }
  /// The point of a box that lies furthest on this side.
  I2COORD furthest(const I2BOX& box) const {
    return {direction_.y > 0 ? box.right : box.left, direction_.x > 0 ? box.top : box.bottom};
  }

 private:
  float distance(I2COORD p) const { return F4COORD::cross(direction_, F4COORD(p) - origin_); }

  F4COORD origin_;
  F4COORD direction_;
  float limit_;
};

/// Whether a vertex between two runs of an outline, the first one's end included, fulfils a condition.
template <class Condition>
bool any_vertex_between(const LINE_SEGMENT& from, const LINE_SEGMENT& to, Condition condition) {
  const int steps = from.outline->step_count;
  const int end = to.start_index < from.end_index ? to.start_index + steps : to.start_index;
  OutlineVertex at(*from.outline, from.end_index, from.end);
  for (; at.index() < end; at.forward()) {
    if (condition(at.point())) return true;
  }
  return condition(at.point());
}

/// The same on an outline in stretches. Passes over those in whose boxes no point can fulfil the condition.
template <class Condition, class Possible>
bool any_vertex_between(const OutlineStretches& stretches, const LINE_SEGMENT& from, const LINE_SEGMENT& to,
                        Condition condition, Possible is_possible) {
  const int end = to.start_index + (to.start_index < from.end_index ? from.outline->step_count : 0);
  OutlineVertex at(*from.outline, from.end_index, from.end);
  while (at.index() < end) {
    const int i = at.start_index() / OutlineStretches::kSteps;
    const int next = at.index() + stretches.length(i);
    const bool is_whole = at.start_index() % OutlineStretches::kSteps == 0 && next <= end;
    if (is_whole && !is_possible(stretches.box(i))) {
      at = {*from.outline, next, stretches.start(i + 1)};
    } else {
      if (condition(at.point())) return true;
      at.forward();
    }
  }
  return condition(at.point());
}

/// How far the root may stray from an edge, squared.
float root_limit(Direction d, const POLY_STEP& root) {
  const int thickness = is_horizontal(d) ? root.box.height() : root.box.width();
  const int length = is_horizontal(d) ? root.box.width() : root.box.height();
  if (thickness < kThinRoot && length > 1 && std::abs(root.area) > kSolidShare * length * thickness) {
    return static_cast<float>(3 * thickness * thickness / 4);
  }
  return static_cast<float>(root_distance * root_distance);
}

int far_side(Direction d, const I2BOX& box) {
  switch (d) {
    case EAST:
      return box.top;
    case NORTH:
      return box.left;
    case WEST:
      return box.bottom;
    default:
      return box.right;
  }
}

/// Runs of other outlines between those of the root.
struct ForeignRuns {
  const LINE_SEGMENT* first = nullptr;
  int length = 0;

  bool are_sparse(int gap) const { return static_cast<float>(length) / gap < kSoundFill; }
};

/// Whether the root keeps to the line between its runs, and other outlines cover it elsewhere.
bool is_root_edge(Direction d, const POLY_STEP& root, const OutlineStretches& stretches, const SEGMENT_LINE& line) {
  const InkSide ink(line, root, root_limit(d, root));
  const int outer_edge = far_side(d, root.box);
  const int long_gap = std::abs(along(d, line.end - line.start)) / 10;
  auto leaves_line = [&](I2COORD p) { return ink.strays(p) || (ink.contains(p) && across(d, p) == outer_edge); };
  auto may_leave_line = [&](const I2BOX& box) {
    const I2COORD p = ink.furthest(box);
    const bool is_outermost = across(d, box.top_left()) <= outer_edge && outer_edge <= across(d, box.bottom_right());
    return ink.strays(p) || (is_outermost && ink.contains(p));
  };

  const LINE_SEGMENT* last_on_root = nullptr;
  ForeignRuns foreign;
  const LINE_SEGMENT* segment = line.segments.front();
  while (segment) {
    if (segment->outline != &root) {
      if (!foreign.first) foreign.first = segment;
      foreign.length += segment->extent(d);
      segment = line.segments.next_of(segment);
      continue;
    }
    if (foreign.first) {
      const int gap = along(d, segment->start - (last_on_root ? last_on_root->end : foreign.first->start));
      if (std::abs(gap) > long_gap && foreign.are_sparse(gap)) return false;
      foreign = {};
    }
    last_on_root = segment;
    const LINE_SEGMENT* next = line.segments.next_of(segment);
    while (next && next->outline != &root) next = line.segments.next_of(next);
    if (next && any_vertex_between(stretches, *segment, *next, leaves_line, may_leave_line)) return false;
    if (!next && segment != line.segments.back()) next = line.segments.back();
    segment = next;
  }
  return !foreign.first || !foreign.are_sparse(along(d, line.segments.back()->end - foreign.first->start));
}

/// Whether each outline keeps to the line between its first and its last run, and so do those in between.
bool is_edge_off_root(Direction d, const POLY_STEP& root, const SEGMENT_LINE& line) {
  const double distance = is_horizontal(d) ? root_distance : kVerticalDistance;
  const InkSide ink(line, root, static_cast<float>(distance * distance));
  auto strays = [&](I2COORD p) { return ink.strays(p); };
  for (const LINE_SEGMENT* segment = line.segments.front(); segment; segment = line.segments.next_of(segment)) {
    const LINE_SEGMENT* last = line.segments.back();
    while (last != segment && last->outline != segment->outline) last = line.segments.previous_of(last);
    if (last == segment) continue;
    if (any_vertex_between(*segment, *last, strays)) return false;
    for (; segment != last; segment = line.segments.next_of(segment)) {
      if (segment->outline == last->outline) continue;
      const I2BOX& box = segment->outline->box;
      if (strays({box.left, box.bottom}) || strays({box.right, box.top})) return false;
    }
  }
  return true;
}

void reduce_to_segment(Direction d, SEGMENT_LINE& line, const LINE_SEGMENT& segment) {
  place_on_segment(line, segment);
  line.length = segment.extent(d);
  line.fill = 1;
  line.candidate = true;
}

/// Leaves only the first long run of a line; enough runs behind it make a line of their own, next in the list. False
/// when there is no such run.
bool keep_long_segment(Direction d, SEGMENT_LINE& line, DLIST<SEGMENT_LINE>& lines) {
  LINE_SEGMENT* kept = line.segments.front();
  while (kept && kept->extent(d) <= long_segment) kept = line.segments.next_of(kept);
  if (!kept) return false;

  while (line.segments.front() != kept) delete line.segments.pop_front();
  DLIST<LINE_SEGMENT> behind = std::move(line.segments);
  line.segments.append_at_end(behind.pop_front());
  reduce_to_segment(d, line, *kept);

  LINE_SEGMENT* first = behind.pop_front();
  if (!first) return true;
  auto* rest = new SEGMENT_LINE;
  rest->segments.append_at_end(first);
  first->line = rest;
  reduce_to_segment(d, *rest, *first);
  rest->offset = line.offset;
  rest->on_root = line.on_root;
  while (LINE_SEGMENT* segment = behind.pop_front()) add_segment_to_line(d, *rest, segment);
  if (std::abs(rest->length) < kMinRest) {
    delete rest;
  } else {
    DLIST_ITERATOR<SEGMENT_LINE>(lines, &line).append(rest);
  }
  return true;
}

void classify_line(Direction d, const POLY_STEP& root, const OutlineStretches& stretches, int min_length,
                   SEGMENT_LINE& line, DLIST<SEGMENT_LINE>& lines) {
  const int reach = along(d, line.end - line.start);
  line.candidate = false;
  line.on_root = false;
  line.fill = 0;
  if (std::abs(reach) <= min_length) return;

  int covered = 0;
  for (const LINE_SEGMENT* segment : line.segments) {
    covered += segment->extent(d);
    line.on_root |= segment->outline == &root;
  }
  line.fill = static_cast<float>(covered) / reach;
  if (line.fill < least_fill) return;

  auto check = [&] { return line.on_root ? is_root_edge(d, root, stretches, line) : is_edge_off_root(d, root, line); };
  line.candidate = (line.on_root || line.fill >= kSoundFill) && check();
  if (!line.candidate && keep_long_segment(d, line, lines)) line.candidate = check();
}

}  // namespace

void classify_lines(Direction d, POLY_STEP& root, int min_length, DLIST<SEGMENT_LINE>& lines) {
  if (lines.empty()) return;
  for (SEGMENT_LINE* line : lines) drop_overlapping_segments(d, *line);
  const OutlineStretches stretches(root);
  for (SEGMENT_LINE* line : lines) classify_line(d, root, stretches, min_length, *line, lines);
}

}  // namespace tevk
