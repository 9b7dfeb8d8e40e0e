#pragma once
// For rules that hold along rows and along columns alike: written once, with the axis as an argument.
#include <cstdint>

#include "host/base/geometry.h"

namespace tevk {

enum class Axis : uint8_t { horizontal, vertical };

constexpr Axis cross_axis(Axis axis) { return axis == Axis::horizontal ? Axis::vertical : Axis::horizontal; }

constexpr int along(I2COORD p, Axis axis) { return axis == Axis::horizontal ? p.x : p.y; }
constexpr float along(F4COORD p, Axis axis) { return axis == Axis::horizontal ? p.x : p.y; }

/// The sides of a box that an axis meets first and last, and how far apart they are.
constexpr int low_side(const I2BOX& box, Axis axis) { return axis == Axis::horizontal ? box.left : box.top; }
constexpr int high_side(const I2BOX& box, Axis axis) { return axis == Axis::horizontal ? box.right : box.bottom; }
/// The side that a step of -1 or 1 along the axis leads to.
constexpr int side_towards(const I2BOX& box, Axis axis, int step) {
  return step < 0 ? low_side(box, axis) : high_side(box, axis);
}
constexpr int extent(const I2BOX& box, Axis axis) { return high_side(box, axis) - low_side(box, axis); }

/// Common stretch of two boxes; negative: the gap between them.
constexpr int overlap(const I2BOX& a, const I2BOX& b, Axis axis) {
  return axis == Axis::horizontal ? a.h_overlap(b) : a.v_overlap(b);
}

}  // namespace tevk
