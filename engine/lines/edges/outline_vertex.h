#pragma once
#include "engine/lines/line_records.h"

namespace tevk {

/// A vertex that moves along an outline. Its index counts on when it passes the outline's start, either way, up to one
/// round.
class OutlineVertex {
 public:
  OutlineVertex(const POLY_STEP& outline, int index, I2COORD point)
      : outline_(&outline), index_(index), x_(point.x), y_(point.y) {}

  int index() const { return index_; }
  /// The index as runs keep it, for their start and for their end.
  int start_index() const { return wrapped(index_); }
  int end_index() const { return wrapped(index_ - 1) + 1; }
  I2COORD point() const { return {x_, y_}; }
  Direction leaving_code() const { return code(index_); }
  Direction arriving_code() const { return code(index_ - 1); }

  void forward() { move(leaving_code(), 1); }
  void backward() { move(arriving_code(), -1); }

 private:
  int wrapped(int i) const {
    const int steps = outline_->step_count;
    return i < 0 ? i + steps : i >= steps ? i - steps : i;
  }
  Direction code(int i) const { return static_cast<Direction>(outline_->code_at(wrapped(i))); }
  void move(Direction code, int by) {
    x_ += by * kStepX[code];
    y_ += by * kStepY[code];
    index_ += by;
  }

  const POLY_STEP* outline_;
  int index_;
  int x_;
  int y_;
};

/// Move an end of a run.
inline void set_start(LINE_SEGMENT& run, const OutlineVertex& vertex) {
  run.start_index = vertex.start_index();
  run.start = vertex.point();
}
inline void set_end(LINE_SEGMENT& run, const OutlineVertex& vertex) {
  run.end_index = vertex.end_index();
  run.end = vertex.point();
}
inline OutlineVertex start_of(const LINE_SEGMENT& run) { return {*run.outline, run.start_index, run.start}; }
/// Whether the outline leads from the run's start to its end. One that passes the outline's start isn't followed.
inline bool line_segment_path_closes(const LINE_SEGMENT& run) {
  if (!run.outline || run.start_index >= run.end_index) return true;
  OutlineVertex at = start_of(run);
  while (at.index() < run.end_index) at.forward();
  return at.point() == run.end;
}
/// Counts on from the run's start when the run passes that of the outline.
inline OutlineVertex end_of(const LINE_SEGMENT& run) {
  const int round = run.end_index < run.start_index ? run.outline->step_count : 0;
  return {*run.outline, run.end_index + round, run.end};
}

}  // namespace tevk
