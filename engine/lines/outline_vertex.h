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
  I2COORD point() const { return {x_, y_}; }
  Direction leaving_code() const { return code(index_); }
  Direction arriving_code() const { return code(index_ - 1); }

  void forward() { move(leaving_code(), 1); }
  void backward() { move(arriving_code(), -1); }

 private:
  Direction code(int i) const {
    const int steps = outline_->step_count;
    return static_cast<Direction>(outline_->code_at(i < 0 ? i + steps : i >= steps ? i - steps : i));
  }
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

}  // namespace tevk
