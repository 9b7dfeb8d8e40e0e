#pragma once
#include <vector>

#include "engine/model/outlines/chain_visits.h"

namespace tevk {

/// An outline in stretches of 64 steps. Searches pass over those that lie elsewhere: outlines that rules join to text
/// or to the edge of a photograph go on for 100,000 steps.
class OutlineStretches {
 public:
  static constexpr int kSteps = 64;

  explicit OutlineStretches(const POLY_STEP& outline) : outline_(outline) {
    I2COORD at = outline.start;
    int index = 0;
    for (const uint8_t codes : outline.packed_codes()) {
      if (index % kSteps == 0) starts_.push_back(at);
      at += I2COORD(kByteMoves[codes].x, kByteMoves[codes].y);
      index += kStepsPerByte;
    }
    starts_.push_back(outline.start);
  }

  int count() const { return static_cast<int>(starts_.size()) - 1; }
  /// The last one may be shorter.
  int length(int i) const { return std::min(kSteps, outline_.step_count - i * kSteps); }
  /// Behind the last stretch the outline is back at its start.
  I2COORD start(int i) const { return starts_[i]; }
  ChainWalk steps(int i) const {
    return {outline_.packed_codes().data() + i * kSteps / kStepsPerByte, length(i), starts_[i]};
  }
  /// Holds the whole stretch, and is no larger than its length allows.
  I2BOX box(int i) const {
    I2BOX box(starts_[i], starts_[i + 1]);
    const int aside = (length(i) - distance_manhattan(starts_[i], starts_[i + 1])) / 2;
    box.outset(aside, aside);
    return box;
  }

 private:
  const POLY_STEP& outline_;
  std::vector<I2COORD> starts_;
};

}  // namespace tevk
