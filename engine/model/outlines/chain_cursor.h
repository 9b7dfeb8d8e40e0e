#pragma once
#include "engine/model/outlines/chain_outline.h"

namespace tevk {

/// A vertex of a chain that moves along it in both directions, past its end to the start again.
class ChainCursor {
 public:
  /// Stands on the start point. The outline must have steps.
  explicit ChainCursor(const POLY_STEP& outline) : outline_(&outline), x_(outline.start.x), y_(outline.start.y) {}

  int index() const { return index_; }
  int x() const { return x_; }
  int y() const { return y_; }
  int leaving_code() const { return outline_->code_at(index_); }
  int arriving_code() const { return outline_->code_at(index_ == 0 ? last() : index_ - 1); }

  void forward() {
    const int code = leaving_code();
    x_ += kStepX[code];
    y_ += kStepY[code];
    index_ = index_ == last() ? 0 : index_ + 1;
  }
  void backward() {
    const int code = arriving_code();
    x_ -= kStepX[code];
    y_ -= kStepY[code];
    index_ = index_ == 0 ? last() : index_ - 1;
  }

 private:
  int last() const { return outline_->step_count - 1; }

  const POLY_STEP* outline_;
  int index_ = 0;
  int x_;
  int y_;
};

}  // namespace tevk
