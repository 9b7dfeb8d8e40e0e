#pragma once
// The edges of a rule while it is parted from characters, turned so that they lie level. Outlines aren't turned: only
// the codes that are read from them are.
#include <optional>

#include "engine/lines/line_records.h"

namespace tevk {

/// A vertex of an outline in the turned frame. Its index goes round with the outline.
class TurnedVertex {
 public:
  /// `turns`: quarter turns to the right.
  TurnedVertex(const POLY_STEP& outline, int turns, int index, I2COORD point)
      : outline_(&outline),
        turn_(3 * turns),
        index_(index == outline.step_count ? 0 : index),
        x_(point.x),
        y_(point.y) {}

  int index() const { return index_; }
  int x() const { return x_; }
  int y() const { return y_; }
  I2COORD point() const { return {x_, y_}; }
  Direction leaving_code() const { return code(index_); }
  Direction arriving_code() const { return code(before(index_)); }

  void forward() {
    const Direction step = leaving_code();
    x_ += kStepX[step];
    y_ += kStepY[step];
    index_ = index_ + 1 == outline_->step_count ? 0 : index_ + 1;
  }
  void backward() {
    index_ = before(index_);
    const Direction step = leaving_code();
    x_ -= kStepX[step];
    y_ -= kStepY[step];
  }
  bool operator==(const TurnedVertex& other) const { return index_ == other.index_ && outline_ == other.outline_; }

 private:
  int before(int i) const { return i == 0 ? outline_->step_count - 1 : i - 1; }
  Direction code(int i) const { return static_cast<Direction>((outline_->code_at(i) + turn_) & 3); }

  const POLY_STEP* outline_;
  int turn_;
  int index_;
  int x_;
  int y_;
};

/// What a cut leaves of a run.
enum class CutRun { nothing, one, two };

/// An edge in the turned frame, its runs from left to right. The one whose outline runs to the right is the first.
class WorkingEdge {
 public:
  /// The window shows how the edge changes; null without one.
  WorkingEdge(SEGMENT_LINE& line, int turns, bool runs_right, MANWIN* window)
      : line_(&line), turns_(turns), runs_right_(runs_right), window_(window) {}

  DLIST<LINE_SEGMENT>& runs() const { return line_->segments; }
  const SEGMENT_LINE& line() const { return *line_; }
  bool runs_right() const { return runs_right_; }

  TurnedVertex start(const LINE_SEGMENT& run) const { return {*run.outline, turns_, run.start_index, run.start}; }
  TurnedVertex end(const LINE_SEGMENT& run) const { return {*run.outline, turns_, run.end_index, run.end}; }
  TurnedVertex left(const LINE_SEGMENT& run) const { return runs_right_ ? start(run) : end(run); }
  TurnedVertex right(const LINE_SEGMENT& run) const { return runs_right_ ? end(run) : start(run); }
  void go_right(TurnedVertex& vertex) const { runs_right_ ? vertex.forward() : vertex.backward(); }
  void go_left(TurnedVertex& vertex) const { runs_right_ ? vertex.backward() : vertex.forward(); }

  /// The runs that the outline comes from and goes on to.
  LINE_SEGMENT* before(const LINE_SEGMENT& run) const {
    return runs_right_ ? runs().previous_of(&run) : runs().next_of(&run);
  }
  LINE_SEGMENT* behind(const LINE_SEGMENT& run) const {
    return runs_right_ ? runs().next_of(&run) : runs().previous_of(&run);
  }
  /// Steps of their outline from one run to the one right of it.
  int steps_between(const LINE_SEGMENT& run, const LINE_SEGMENT& next) const;

  /// Row of the fitted line.
  double height_at(int x) const;
  int row_at(int x) const;

  /// Move an end of a run along its outline.
  void move_start(LINE_SEGMENT& run, const TurnedVertex& to) const;
  void move_end(LINE_SEGMENT& run, const TurnedVertex& to) const;

  /// Makes one run of two that follow each other. It takes the place of the right one.
  LINE_SEGMENT* join(LINE_SEGMENT* run, LINE_SEGMENT* next) const;
  /// Joins runs to the ones right of them while only a few steps lie between; returns the run that holds the last.
  LINE_SEGMENT* join_near(LINE_SEGMENT* run) const;
  /// Takes a stretch of the outline out of a run. The second of two parts goes beside the first; a run of which nothing
  /// is left stays as it is.
  CutRun cut(LINE_SEGMENT& run, const TurnedVertex& from, const TurnedVertex& to) const;
  /// Drops a run and returns the next.
  LINE_SEGMENT* drop(LINE_SEGMENT* run) const;

  void draw(I2COORD from, I2COORD to, int pen) const;
  void draw_runs() const;

 private:
  SEGMENT_LINE* line_;
  int turns_;
  bool runs_right_;
  MANWIN* window_;
};

/// Pulls the runs of the lower edge up to where characters leave the line, or down to it.
void stretch_and_trim(const WorkingEdge& lower);
/// Cuts out of the lower edge what bulges below it where a character breaks the upper one.
void cut_crossing_humps(const WorkingEdge& upper, const WorkingEdge& lower);

/// The pixel row that nearly all of an edge runs along.
std::optional<int> find_line_row(const WorkingEdge& edge);
/// Leaves of the runs only what lies on the row.
void snap_segments_to_row(const WorkingEdge& edge, int row);

}  // namespace tevk
