#pragma once
// Products of page vectors, for cuts through outlines.
#include <cstdint>

#include "host/base/geometry.h"

namespace tevk {

constexpr int64_t dot(I2COORD a, I2COORD b) { return int64_t{a.x} * b.x + int64_t{a.y} * b.y; }
/// Above 0 when b points to the right of a, as seen along a.
constexpr int64_t cross(I2COORD a, I2COORD b) { return int64_t{a.x} * b.y - int64_t{a.y} * b.x; }

}  // namespace tevk
