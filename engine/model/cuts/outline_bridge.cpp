#include "engine/model/cuts/outline_bridge.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>
#include <utility>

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

I2COORD way_of(std::span<const uint8_t> steps) {
  I2COORD way;
  for (const uint8_t code : steps) {
    way.x += (code == EAST) - (code == WEST);
    way.y += (code == SOUTH) - (code == NORTH);
  }
  return way;
}

/// How far the steps lead that are so many away from the chain's end.
I2COORD inward_way(const ChainEnd& end, std::size_t from, std::size_t to) {
  return end.is_first ? way_of(end.steps.subspan(from, to - from))
                      : -way_of(end.steps.subspan(end.steps.size() - to, to - from));
}

/// Where a chain first meets the line over a gap.
struct Meeting {
  std::size_t steps;  // from the chain's end
  bool comes_out;     // to the right of the line, where outlines have their outside
  bool is_at_end;     // the chain is back where it began
};

/// Chains are as long as all that was joined to them, and most of it lies far from the gap: that is passed over.
std::optional<Meeting> find_meeting(I2COORD gap, const ChainEnd& end) {
  constexpr std::size_t kStride = 64;
  const I2COORD over_gap = end.is_first ? -gap : gap;
  const int64_t length = dot(gap, gap);
  I2BOX near(I2COORD(), over_gap);
  near.outset(kStride + 1, kStride + 1);
  I2COORD at;  // from the chain's end
  for (std::size_t first = 0; first < end.steps.size(); first += kStride) {
    const std::size_t last = std::min(first + kStride, end.steps.size());
    if (!near.contains(at)) {
      at += inward_way(end, first, last);
      continue;
    }
    int64_t beside = cross(gap, at);
    for (std::size_t i = first; i < last; ++i) {
      at += POLY_STEP::direction_vector(end.inward_code(i));
      const int64_t previous = std::exchange(beside, cross(gap, at));
      const bool changes_side = beside == 0 || (beside > 0 && previous < 0) || (beside < 0 && previous > 0);
      const int64_t along = dot(over_gap, at);
      if (changes_side && 0 <= along && along <= length) return Meeting{i + 1, previous < 0, at == I2COORD()};
    }
  }
  return {};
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
  const std::optional<Meeting> meeting = find_meeting(gap, end);
  if (!meeting) return {};
  BridgeFit fit{.crossing = static_cast<int>(meeting->steps)};
  if (meeting->is_at_end && !meeting->comes_out) return fit;
  // Where the chain comes out, the bridge must clear all that follows.
  const std::size_t cleared = meeting->comes_out ? end.steps.size() : meeting->steps;
  std::array<int64_t, 4> beside_by{};  // by code
  for (int code = 0; code < 4; ++code) beside_by[code] = cross(gap, POLY_STEP::direction_vector(code));
  int64_t beside = 0, farthest = 0;
  for (std::size_t i = 0; i < cleared; ++i) {
    beside += beside_by[end.inward_code(i)];
    farthest = std::max(farthest, beside);
  }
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
