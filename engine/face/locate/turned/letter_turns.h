#pragma once
// Which way up print stands, told by the shapes of its letters.
#include <array>
#include <optional>

#include "engine/csel/csel_engine.h"
#include "host/image/image.h"

namespace tevk {

/// How little a letter looks like any, in each way that it may stand: by the quarter turns clockwise that bring it
/// upright.
using TurnCosts = std::array<int, 4>;

class LetterTurns {
 public:
  static constexpr int kUnknown = 64;  // the cost of what looks like no letter

  explicit LetterTurns(int resolution);
  /// With a step of 2 the letter isn't turned to its sides.
  TurnCosts costs_of(const CImage& letter, int step);

 private:
  CSEL_ENGINE_STATE known_;
};

}  // namespace tevk
