#pragma once
// Polygons for tests, given by their corners.
#include <initializer_list>
#include <vector>

#include "engine/model/vector_outline.h"

namespace tevk {

/// A closed polygon through the corners, in their order.
class TestPolygon : public POLY_VECT {
 public:
  TestPolygon(std::initializer_list<I2COORD> corners) : TestPolygon(std::vector<I2COORD>(corners)) {}
  explicit TestPolygon(const std::vector<I2COORD>& corners) {
    std::vector<I2COORD> steps;
    for (std::size_t i = 0; i < corners.size(); ++i) steps.push_back(corners[(i + 1) % corners.size()] - corners[i]);
    set_steps(corners[0], steps);
  }
};

inline std::vector<I2COORD> corners_of(const POLY_VECT& outline) {
  std::vector<I2COORD> corners;
  for (VectorEdge edge : outline.edges()) corners.push_back({edge.x, edge.y});
  return corners;
}

}  // namespace tevk
