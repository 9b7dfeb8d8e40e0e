#pragma once
// The baseline of a text line, which bends on a warped page: y for any x.
#include <array>
#include <cstdint>

#include "host/base/geometry.h"

namespace tevk {

struct BEZIER_PIECE {
  uint32_t order = 0;             // 0 empty, 1 straight, 2 quadratic, 3 cubic
  std::array<F4COORD, 4> points;  // 0..order are in use
};

/// A point times a factor, rounded once.
constexpr F4COORD scaled(F4COORD point, double factor) {
  return {static_cast<float>(point.x * factor), static_cast<float>(point.y * factor)};
}

/// The point at parameter t, which may lie outside 0..1.
F4COORD bezier_piece_point(const BEZIER_PIECE& piece, double t);
/// y at x; `parameter` gets the t where it was taken.
double bezier_piece_value(const BEZIER_PIECE& piece, double x, double* parameter = nullptr);

/// A chain of pieces in increasing x; neighbours share their joint.
struct BASELINE_CURVE {
  int32_t piece_count = 0;
  double fit_error = 0;  // mean distance in pixels from the letters it was fitted to
  std::array<BEZIER_PIECE, 8> pieces;
};

/// Makes the curve the straight line through (0, y0) that rises by `rise` over `run`.
void baseline_curve_set_line(BASELINE_CURVE& curve, double run, double rise, double y0);
/// y at x; beyond its ends the curve goes on straight. 0 for a curve without pieces.
double baseline_curve_value(const BASELINE_CURVE& curve, double x);

}  // namespace tevk
