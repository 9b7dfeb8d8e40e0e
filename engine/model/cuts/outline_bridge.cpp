#include "engine/model/cuts/outline_bridge.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "engine/model/cuts/cut_geometry.h"
#include "engine/model/outlines/chain_outline.h"

namespace tevk {
namespace {

/// In pixels. Wider ways round a chain come to lie in that of the next bridge, which leads round them in turn.
constexpr float kWidestShift = 100;

/// The axis direction nearest to the right-hand side of a gap. Outlines have their outside there.
Direction outward(I2COORD gap) {
  if (std::abs(gap.y) >= std::abs(gap.x)) return gap.y < 0 ? EAST : WEST;
  return gap.x < 0 ? NORTH : SOUTH;
}

}  // namespace

std::vector<uint8_t> line_steps(I2COORD vector) {
  const int width = std::abs(vector.x);
  const int height = std::abs(vector.y);
  const bool is_upward = vector.y < 0;  // then it is the downward line, walked back
  const Direction sideways = (vector.x < 0) == is_upward ? EAST : WEST;
  std::vector<uint8_t> steps;
  steps.reserve(static_cast<std::size_t>(width) + height);
  for (int x = 0, y = 0; x + y < width + height;) {
    const bool goes_sideways = (2 * y + 1) * int64_t{width} >= (2 * x + 1) * int64_t{height};
    steps.push_back(goes_sideways ? sideways : SOUTH);
    ++(goes_sideways ? x : y);
  }
  if (is_upward) {
    std::ranges::reverse(steps);
    for (uint8_t& code : steps) code ^= 2;
  }
  return steps;
}

std::vector<uint8_t> bridge_steps(I2COORD gap, int shift) {
  const uint8_t aside = outward(gap);
  std::vector<uint8_t> steps = line_steps(gap);
  steps.insert(steps.begin(), shift, aside);
  steps.insert(steps.end(), shift, aside ^ 2);
  return steps;
}

BridgeFit fit_bridge(I2COORD gap, const ChainEnd& end) {
  if (gap == I2COORD()) return {};
  const I2COORD over_gap = end.is_first ? -gap : gap;
  const int64_t length = dot(gap, gap);
  std::array<int64_t, 4> along_by{};  // by code
  std::array<int64_t, 4> beside_by{};
  for (int code = 0; code < 4; ++code) {
    along_by[code] = dot(POLY_STEP::direction_vector(code), over_gap);
    beside_by[code] = cross(gap, POLY_STEP::direction_vector(code));
  }
  BridgeFit fit;
  int64_t along = 0;  // from the chain's end
  int64_t beside = 0;
  int64_t farthest = 0;
  for (std::size_t i = 0; i < end.steps.size(); ++i) {
    const int code = end.inward_code(i);
    const int64_t previous = beside;
    along += along_by[code];
    beside += beside_by[code];
    farthest = std::max(farthest, beside);
    const bool changes_side = beside == 0 || (beside > 0 && previous < 0) || (beside < 0 && previous > 0);
    if (!changes_side || along < 0 || along > length || fit.crossing != 0) continue;
    fit.crossing = static_cast<int>(i) + 1;
    if (previous < 0) continue;  // the chain comes out here: the bridge must clear all that follows
    if (along == 0 && beside == 0) return fit;
    break;
  }
  if (fit.crossing == 0) return {};
  const Direction aside = outward(gap);
  const float shift =
      static_cast<float>(farthest) / static_cast<float>(cross(gap, POLY_STEP::direction_vector(aside))) + 1.0f;
  const float most = std::min(static_cast<float>(fit.crossing), kWidestShift);
  if (end.inward_code(0) != aside && shift < most) fit.shift = static_cast<int>(shift);
  return fit;
}

bool meets_shift(I2COORD gap, int shift, const ChainEnd& end) {
  const I2COORD aside = POLY_STEP::direction_vector(outward(gap));
  I2COORD at;
  for (std::size_t i = 0; i < end.steps.size(); ++i) {
    at += POLY_STEP::direction_vector(end.inward_code(i));
    const int64_t distance = dot(at, aside);
    if (cross(at, aside) == 0 && 0 <= distance && distance <= shift) return true;
  }
  return false;
}

}  // namespace tevk
