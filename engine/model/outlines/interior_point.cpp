// A point of a node that stands for all of it.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/chain_visits.h"
#include "engine/model/outlines/vector_outline.h"

namespace tevk {

// Whether the centre of the box lies inside is tested once and kept in two flags, so code that
// changes the shape must clear `centre_tested`, as `smooth_notches` does. An outline without steps
// has no other point to offer and gives the centre.
I2COORD POLY_BASE::interior_point() {
  I2COORD centre = box.centre();
  if (!test_flag(NodeFlag::centre_tested)) {
    set_flag(NodeFlag::centre_tested, true);
    set_flag(NodeFlag::centre_inside, test_point(centre) != 0);
  }
  if (test_flag(NodeFlag::centre_inside) || step_count == 0) return centre;
  return nearest_outline_point(centre);
}

I2COORD POLY_STEP::nearest_outline_point(I2COORD centre) const {
  I2COORD nearest = start;
  int best = INT32_MAX;
  int x = start.x - centre.x, y = start.y - centre.y;
  int left = step_count;
  for (uint8_t byte : packed_codes()) {
    // The last vertex of the byte lies three steps from its first one.
    if (std::abs(x) + std::abs(y) - (kStepsPerByte - 1) >= best) {
      // A step changes the city-block distance by one, so three steps can't bring it below `best`
      // here. With a distance of 10 and a best of 7, the nearest possible vertex is at 7, which is
      // no gain.
      x += kByteMoves[byte].x;
      y += kByteMoves[byte].y;
    } else {
      // `left` keeps the codes beyond the end of the chain in its last byte from counting as
      // vertices.
      for (int i = std::min(left, kStepsPerByte); i > 0; --i, byte >>= 2) {
        if (const int distance = std::abs(x) + std::abs(y); distance < best) {
          best = distance;
          nearest = centre + I2COORD(x, y);
        }
        x += kStepX[byte & 3];
        y += kStepY[byte & 3];
      }
    }
    left -= kStepsPerByte;
  }
  return nearest;
}

I2COORD POLY_VECT::nearest_outline_point(I2COORD centre) const {
  I2COORD nearest = start;
  int64_t best = INT32_MAX;
  I2COORD vertex = start;
  for (I2COORD step : steps()) {
    int64_t dx = step.x, dy = step.y;
    int64_t wx = centre.x - vertex.x, wy = centre.y - vertex.y;
    if (int64_t distance = wx * wx + wy * wy; distance < best) {
      best = distance;
      nearest = vertex;
    }
    int64_t length = dx * dx + dy * dy;
    int64_t along = wx * dx + wy * dy;
    // The foot of the perpendicular must lie strictly between the ends; the ends count as
    // vertices. A step of length zero fails this too, so the division below never sees zero.
    if (0 < along && along < length) {
      double across = static_cast<double>(wx * dy - wy * dx);
      // This is the squared distance to the edge. For a step (10, 0) from the origin and a centre
      // (4, 3), `along` is 40, `length` 100 and `across` -30, which gives 9 and the point (4, 0).
      auto distance = static_cast<int64_t>(across * across / static_cast<double>(length));
      if (distance < best) {
        best = distance;
        float part = static_cast<float>(along), whole = static_cast<float>(length);
        nearest = {static_cast<int>(static_cast<float>(dx) * part / whole + static_cast<float>(vertex.x) + 0.5f),
                   static_cast<int>(static_cast<float>(dy) * part / whole + static_cast<float>(vertex.y) + 0.5f)};
      }
    }
    vertex += step;
  }
  return nearest;
}

}  // namespace tevk
