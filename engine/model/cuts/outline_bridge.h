#pragma once
// Straight lines of steps over the gaps between open chains, and how they keep clear of the chains.
#include <cstdint>
#include <span>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

/// The steps of a straight line. The way back runs over the same points.
std::vector<uint8_t> line_steps(I2COORD vector);

/// The steps over a gap, on a line that is shifted to the right of the straight one.
std::vector<uint8_t> bridge_steps(I2COORD gap, int shift);

/// One end of a chain, with the steps that lead to it or away from it.
struct ChainEnd {
  std::span<const uint8_t> steps;
  bool is_first;  // the gap ends here; otherwise it starts here

  /// The i-th step from the end into the chain.
  int inward_code(std::size_t i) const { return is_first ? steps[i] : steps[steps.size() - 1 - i] ^ 2; }
};

/// How the straight line over a gap meets a chain beside it.
struct BridgeFit {
  int crossing = 0;  // so many steps from the chain's end, 0 when they don't meet
  int shift = 0;     // that leads the bridge round the chain; 0 when none does
};
BridgeFit fit_bridge(I2COORD gap, const ChainEnd& end);

/// Whether the chain comes back to where a shifted bridge leaves its end.
bool meets_shift(I2COORD gap, int shift, const ChainEnd& end);

}  // namespace tevk
