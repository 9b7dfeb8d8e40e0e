#include "engine/lines/edges/run_tracing.h"

#include <cstdlib>

#include "engine/lines/edges/outline_vertex.h"
#include "host/base/log.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

constinit INT_THRESHOLD min_run_steps{0};
constinit FLOAT_THRESHOLD reference_inertia{0.9F};
constinit INT_THRESHOLD trace_segments{0};
constexpr int kNewSegment = 1449;  // in the trace

// The ends of a run are looked for in its outer parts.
constinit DOUBLE_THRESHOLD end_part{0.25};
constinit INT_THRESHOLD min_end_steps{10};  // and at most twice as many
constinit DOUBLE_THRESHOLD end_slack{1.5};  // squared pixels

// Runs that keep to one pixel row.
constexpr double kFlatTolerance = 2.0;
constexpr int kFlatAveragedPoints = 40;

/// Five codes in a row, the earliest lowest.
class CodeWindow {
 public:
  static constexpr int kSize = 5;
  static constexpr uint8_t kNone = 4;

  void push(int code) { codes_ = codes_ >> 2 | static_cast<unsigned>(code) << 8; }
  Direction middle() const { return static_cast<Direction>(codes_ >> 4 & 3); }
  /// The direction that at least three of the codes have and none of the others twice; kNone when there is none.
  uint8_t dominant() const { return kDominant[codes_]; }

 private:
  static constexpr std::array<uint8_t, 1024> kDominant = [] {
    std::array<uint8_t, 1024> table{};
    for (unsigned codes = 0; codes < table.size(); ++codes) {
      std::array<int, 4> count{};
      for (int shift = 0; shift < 10; shift += 2) ++count[codes >> shift & 3];
      table[codes] = kNone;
      for (uint8_t d = 0; d < 4; ++d) {
        bool others_are_rare = true;
        for (uint8_t other = 0; other < 4; ++other) others_are_rare &= other == d || count[other] <= 1;
        if (count[d] >= 3 && others_are_rare) table[codes] = d;
      }
    }
    return table;
  }();

  unsigned codes_ = 0;
};

/// A stretch of an outline, from the point before its first step to the one behind its last.
struct Run {
  int start_index = 0;
  int end_index = 0;
  I2COORD start;
  I2COORD end;
};

/// The mean of `count` points of an outline, from a vertex on or back.
F4COORD mean_point(OutlineVertex at, int count, bool forward) {
  int x = 0;
  int y = 0;
  for (int i = 0;; ++i) {
    x += at.point().x;
    y += at.point().y;
    if (i + 1 >= count) break;
    forward ? at.forward() : at.backward();
  }
  const float points = static_cast<float>(std::max(count, 1));
  return {static_cast<float>(x) / points, static_cast<float>(y) / points};
}

/// Whether more than nine tenths of a horizontal run lie on one pixel row.
bool keeps_to_one_row(const POLY_STEP& outline, const Run& run) {
  const int length = std::abs(run.start.x - run.end.x);
  if (length <= kLongRun) return false;
  constexpr int kReach = 4;
  std::array<int, 2 * kReach + 2> rows{};  // the last one for those further away
  for (OutlineVertex at(outline, run.start_index, run.start); at.index() < run.end_index; at.forward()) {
    const int row = at.point().y - run.start.y + kReach;
    ++rows[row >= 0 && row <= 2 * kReach ? row : 2 * kReach + 1];
  }
  const auto fullest = std::ranges::max_element(rows);
  return fullest != rows.end() - 1 && *fullest > 9 * length / 10;
}

/// Takes in the steps around a run that go on with it; a few of them may lead to the side.
void extend_run(Direction d, double tolerance, const POLY_STEP& outline, int first_free, Run& run) {
  OutlineVertex start(outline, run.start_index, run.start);
  for (int aside = 0; start.index() > first_free && tolerance > aside; start.backward()) {
    const Direction code = start.arriving_code();
    if (code == turned(d, -1)) {
      ++aside;
    } else if (code != d) {
      break;
    }
  }
  OutlineVertex end(outline, run.end_index, run.end);
  for (int aside = 0; end.index() < outline.step_count && tolerance > aside; end.forward()) {
    const Direction code = end.leaving_code();
    if (code == turned(d, 1)) {
      ++aside;
    } else if (code != d) {
      break;
    }
  }
  run = {start.index(), end.index(), start.point(), end.point()};
}

/// The line through a run, and how far points may lie from it. Distances are as long as its direction vector.
struct FittedLine {
  F4COORD origin;
  F4COORD direction;
  float limit = 0;  // squared
  float slack = 0;

  float distance(I2COORD p) const { return F4COORD::cross(F4COORD(p) - origin, direction); }
};

/// Looks from a vertex inside the run outwards for the place where the outline leaves the line.
OutlineVertex find_run_end(const FittedLine& line, OutlineVertex at, int middle, int end) {
  const bool ends_forward = end > middle;
  auto outwards = [&](OutlineVertex& vertex) { ends_forward ? vertex.forward() : vertex.backward(); };
  auto inwards = [&](OutlineVertex& vertex) { ends_forward ? vertex.backward() : vertex.forward(); };

  float last = line.distance(at.point());
  while (last * last > line.limit && at.index() != middle) {
    inwards(at);
    last = line.distance(at.point());
  }
  OutlineVertex chosen = at;
  float best = last * last;
  float bound = best + line.slack;
  while (at.index() != end) {
    const OutlineVertex before = at;
    outwards(at);
    const float distance = line.distance(at.point());
    const float square = distance * distance;
    if (square > line.limit) break;
    const float last_square = last * last;
    if ((distance <= 0 && last >= 0) || (distance >= 0 && last <= 0)) {
      const bool last_is_nearer = square > last_square;
      chosen = last_is_nearer ? before : at;
      best = std::min(square, last_square);
      bound = std::max(std::max(square, last_square), best + line.slack);
    } else if (best >= square || bound > square) {
      chosen = at;
      best = square;
    }
    last = distance;
  }
  return chosen;
}

void refine_segment_ends(Direction d, double tolerance, const POLY_STEP& outline, int averaged, Run& run) {
  const int middle = (run.start_index + run.end_index) / 2;
  const int part = static_cast<int>(dblmuldbl(run.end_index - run.start_index, end_part));
  const int margin = std::max(std::min<int>(part, 2 * min_end_steps), static_cast<int>(min_end_steps));
  OutlineVertex near_start(outline, run.start_index, run.start);
  while (near_start.index() < std::min(run.start_index + margin, middle)) near_start.forward();
  OutlineVertex near_end(outline, run.end_index, run.end);
  while (near_end.index() > std::max(run.end_index - margin, middle)) near_end.backward();

  FittedLine line;
  const int count = std::max(std::min(averaged, middle - near_start.index() + 1), 1);
  line.origin = mean_point(near_start, count, true);
  if (count < averaged) {
    line.direction = F4COORD(POLY_STEP::direction_vector(d));
  } else {
    line.direction = mean_point(near_end, std::min(averaged, near_end.index() - middle + 1), false) - line.origin;
  }
  const float square = F4COORD::dot(line.direction, line.direction);
  line.limit = static_cast<float>(tolerance * tolerance) * square;
  line.slack = static_cast<float>(end_slack) * square;

  const OutlineVertex start = find_run_end(line, near_start, middle, run.start_index);
  const OutlineVertex end = find_run_end(line, near_end, middle, run.end_index);
  run = {start.index(), end.index(), start.point(), end.point()};
}

/// Makes a segment of a run and returns it; the previous one when too little is left of the run.
LINE_SEGMENT* make_outline_segment(Direction d, double tolerance, POLY_STEP& outline, Run run, LINE_SEGMENT* previous,
                                   LineSegments& segments) {
  int averaged = kAveragedPoints;
  if (is_horizontal(d) && keeps_to_one_row(outline, run)) {
    tolerance = kFlatTolerance;
    averaged = kFlatAveragedPoints;
  }
  extend_run(d, tolerance, outline, previous ? previous->end_index : 0, run);
  refine_segment_ends(d, tolerance, outline, averaged, run);
  if (along(d, run.start) == along(d, run.end)) return previous;

  auto* segment = new LINE_SEGMENT;
  segment->start = run.start;
  segment->end = run.end;
  segment->start_index = run.start_index;
  segment->end_index = run.end_index;
  segment->outline = &outline;
  const int count = std::min(averaged, run.end_index - run.start_index + 1);
  const F4COORD first = mean_point({outline, run.start_index, run.start}, count, true);
  const F4COORD last = mean_point({outline, run.end_index, run.end}, count, false);
  segment->start_f = axis_point(d, along_axis(d, run.start), across(d, first));
  segment->end_f = axis_point(d, along_axis(d, run.end), across(d, last));
  if (trace_segments) global_log.trace_point(kNewSegment);
  segments[d].append_at_end(segment);
  return segment;
}

/// Follows the run that an outline is in, and makes segments of those that end.
class RunTracer {
 public:
  RunTracer(POLY_STEP& outline, double tolerance, LineSegments& segments)
      : outline_(outline), horizontal_tolerance_(tolerance), segments_(segments), inertia_(reference_inertia) {}

  /// A step in the midst of others that mostly run in the direction.
  void add_step(Direction d, int index, I2COORD point) {
    const bool starts_in_last = last_ && run_.start_index <= last_->end_index;
    if (starts_in_last || !is_open_ || d != direction_ || !is_near_run(point)) {
      if (is_open_ && !starts_in_last && run_.end_index + 1 - run_.start_index > min_run_steps) {
        run_.end += outline_.step_vector(run_.end_index++);
        close();
      }
      is_open_ = true;
      direction_ = d;
      run_.start_index = index;
      run_.start = point;
      reference_ = point;
    }
    reference_ = reference_ * inertia_ + F4COORD(point) * (1 - inertia_);
    run_.end_index = index;
    run_.end = point;
  }

  void finish() {
    if (is_open_ && run_.end_index - run_.start_index > min_run_steps) close();
  }

 private:
  double tolerance() const { return is_horizontal(direction_) ? horizontal_tolerance_ : kVerticalTolerance; }
  bool is_near_run(I2COORD point) const {
    return std::abs(across(direction_, point) - across(direction_, reference_)) <= tolerance();
  }
  void close() { last_ = make_outline_segment(direction_, tolerance(), outline_, run_, last_, segments_); }

  POLY_STEP& outline_;
  double horizontal_tolerance_;
  LineSegments& segments_;
  float inertia_;

  bool is_open_ = false;
  Direction direction_ = EAST;
  Run run_;            // up to before its last step
  F4COORD reference_;  // follows the run's points
  LINE_SEGMENT* last_ = nullptr;
};

}  // namespace

void trace_outline_segments(POLY_STEP& outline, double tolerance, LineSegments& segments) {
  const int steps = outline.step_count;
  if (steps < CodeWindow::kSize) return;
  const uint8_t* codes = outline.packed_codes().data();
  auto code_at = [codes](int i) { return codes[i >> 2] >> (i & 3) * 2 & 3; };

  CodeWindow window;
  for (int i : {steps - 2, steps - 1, 0, 1}) window.push(code_at(i));
  RunTracer tracer(outline, tolerance, segments);
  I2COORD point = outline.start;
  for (int i = 0; i < steps; ++i) {
    const int ahead = i + 2;
    window.push(code_at(ahead < steps ? ahead : ahead - steps));
    const uint8_t dominant = window.dominant();
    if (dominant != CodeWindow::kNone) tracer.add_step(static_cast<Direction>(dominant), i, point);
    point += POLY_STEP::direction_vector(window.middle());
  }
  tracer.finish();
}

}  // namespace tevk
