#pragma once
// Polygons for tests, given by their corners.
#include <initializer_list>
#include <vector>

#include "engine/model/outlines/vector_outline.h"

namespace tevk {

/// A closed polygon through the corners, in their order.
class TestPolygon : public POLY_VECT {
 public:
  TestPolygon(std::initializer_list<I2COORD> corners) : TestPolygon(std::vector<I2COORD>(corners)) {}
  explicit TestPolygon(const std::vector<I2COORD>& corners) { set_corners(corners); }
};

inline std::vector<I2COORD> corners_of(const POLY_VECT& outline) {
  std::vector<I2COORD> corners;
  for (VectorEdge edge : outline.edges()) corners.push_back({edge.x, edge.y});
  return corners;
}

}  // namespace tevk
