/*
 * Measures an edge against its fitted line and changes its runs. A run is a stretch of a closed
 * outline, held as start and end indices with matching points and averaged ends, so moves go
 * through move_start() and move_end() to keep these in step. Indices wrap round, and distances are
 * therefore counted forwards along the outline. The list stays in order from left to right,
 * whichever way the outline runs.
 */
#include "engine/lines/touching/working_edge.h"

#include <cmath>

#include "engine/params/lines.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

// Steps forwards round the outline: from 90 to 5 of 100 is -85, so 15.
int steps_from(int from, int to, int steps) {
  const int way = (to - from) % steps;
  return way < 0 ? way + steps : way;
}

/// The mean row of the outermost points of a run, from one end inwards.
template <class Step>
float mean_row(TurnedVertex at, int length, Step inwards) {
  // A run of `length` steps has one point more, so a short run is averaged whole and one without
  // steps gives its own row.
  const int count = kAveragedPoints < length ? kAveragedPoints : length + 1;
  float sum = 0;
  for (int i = 0;; inwards(at)) {
    sum += static_cast<float>(at.y());
    if (++i == count) return sum / static_cast<float>(count);
  }
}

int length_of(const LINE_SEGMENT& run) { return steps_from(run.start_index, run.end_index, run.outline->step_count); }
// An end on vertex 0 is stored as the step count, so that it stays above the start's index: 90 to
// 100, not 90 to 0.
int as_end(int index, const POLY_STEP& outline) { return index == 0 ? outline.step_count : index; }

}  // namespace

// `run` is the left one and both must share an outline. Runs that overlap by a few steps come out
// almost a full round apart.
int WorkingEdge::steps_between(const LINE_SEGMENT& run, const LINE_SEGMENT& next) const {
  const LINE_SEGMENT& first = runs_right_ ? run : next;
  const LINE_SEGMENT& second = runs_right_ ? next : run;
  return steps_from(first.end_index, second.start_index, run.outline->step_count);
}

// Goes on past both ends of the line, which must differ in x because the slope divides by that.
double WorkingEdge::height_at(int x) const {
  const F4COORD start = line_->start_f;
  const F4COORD end = line_->end_f;
  const double slope = static_cast<double>(end.y - start.y) / (end.x - start.x);
  return static_cast<double>(static_cast<float>(x) - start.x) * slope + start.y;
}

int WorkingEdge::row_at(int x) const { return static_cast<int>(std::floor(height_at(x) + 0.5)); }

void WorkingEdge::draw(I2COORD from, I2COORD to, int pen) const {
  if (!window_) return;
  window_->pen_color(pen);
  window_->move(from.x, from.y);
  window_->draw(to.x, to.y);
}

void WorkingEdge::draw_runs() const {
  if (!window_) return;
  window_->pen_color(pen::cyan);
  for (const LINE_SEGMENT* run : runs()) {
    TurnedVertex at = start(*run);
    window_->move(at.x(), at.y());
    for (const TurnedVertex last = end(*run); !(at == last);) {
      at.forward();
      window_->draw(at.x(), at.y());
    }
  }
}

void WorkingEdge::move_start(LINE_SEGMENT& run, const TurnedVertex& to) const {
  draw(run.start, to.point(), pen::olive);
  run.start = to.point();
  run.start_index = to.index();
  // The new index must be set first, as length_of() reads it.
  const float row = mean_row(to, length_of(run), [](TurnedVertex& vertex) { vertex.forward(); });
  run.start_f = {static_cast<float>(to.x()), row};
}

void WorkingEdge::move_end(LINE_SEGMENT& run, const TurnedVertex& to) const {
  draw(run.end, to.point(), pen::olive);
  run.end = to.point();
  run.end_index = as_end(to.index(), *run.outline);
  const float row = mean_row(to, length_of(run), [](TurnedVertex& vertex) { vertex.backward(); });
  run.end_f = {static_cast<float>(to.x()), row};
}

// `run` is the left one and is freed; callers must go on with the returned run. On an edge that
// runs left it comes later on the outline, so it gives its end.
LINE_SEGMENT* WorkingEdge::join(LINE_SEGMENT* run, LINE_SEGMENT* next) const {
  if (runs_right_) {
    move_start(*next, start(*run));
  } else {
    move_end(*next, end(*run));
  }
  drop(run);
  return next;
}

LINE_SEGMENT* WorkingEdge::join_near(LINE_SEGMENT* run) const {
  for (LINE_SEGMENT* next = runs().next_of(run);
       next && next->outline == run->outline && steps_between(*run, *next) < touchline_touchchar_MaxConnectLength;
       next = runs().next_of(run)) {
    run = join(run, next);
  }
  return run;
}

// The next run has to be fetched while this one is still linked.
LINE_SEGMENT* WorkingEdge::drop(LINE_SEGMENT* run) const {
  LINE_SEGMENT* next = runs().next_of(run);
  runs().remove(run);
  delete run;
  return next;
}

// Takes out the piece between `from` and `to`, both of which remain as ends. For `nothing` the run
// is left in the list for the caller to drop.
CutRun WorkingEdge::cut(LINE_SEGMENT& run, const TurnedVertex& from, const TurnedVertex& to) const {
  const int steps = run.outline->step_count;
  if (steps_from(to.index(), from.index(), steps) == 1) return CutRun::nothing;
  // Places on the run, counted from its start.
  const int length = length_of(run);
  const int first = steps_from(run.start_index, from.index(), steps);
  const int last = steps_from(run.start_index, to.index(), steps);
  const bool begins_inside = first > 0 && first <= length;
  if (!begins_inside) {
    // On a run of 20 steps, a piece from 90 to 5 covers its beginning, so the run now starts at 5.
    if (last < length) {
      if (last != 0) move_start(run, to);
      return CutRun::one;
    }
    // A piece from 30 to 50 misses a run of 20 steps and leaves it whole.
    const bool lies_outside = first > length && last > first;
    return lies_outside ? CutRun::one : CutRun::nothing;
  }
  // The piece leaves through the end and comes round into the beginning: from 15 to 5 keeps 5 to
  // 15.
  if (last < first) {
    move_end(run, from);
    if (last != 0) move_start(run, to);
    return CutRun::one;
  }
  if (last >= length) {
    if (first != length) move_end(run, from);
    return CutRun::one;
  }
  // Copied before move_end(), since the rest needs the old end.
  auto* rest = new LINE_SEGMENT(run);
  move_end(run, from);
  move_start(*rest, to);
  DLIST_ITERATOR<LINE_SEGMENT> at(runs(), &run);
  // The rest comes later on the outline, which is to the right only on an edge that runs right.
  runs_right_ ? at.append_after(rest) : at.insert(rest);
  return CutRun::two;
}

}  // namespace tevk
