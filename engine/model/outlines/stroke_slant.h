#pragma once
// How the strokes of a character lean, measured on one outline. Directions point upwards in tenths of a pixel: x grows
// with a lean to the right, y is negative.
#include <cstdint>

#include "host/base/geometry.h"

namespace tevk {

class POLY_STEP;

/// Whether strokes may lean by so many columns over a height; more isn't a slant but another shape.
bool is_plausible_slant(double columns, double height);

/// Weighted sum of directions.
struct SlantSum {
  int64_t dx = 0;
  int64_t dy = 0;
  int64_t weight = 0;

  void add(int x, int y, int64_t sample_weight) {
    dx += sample_weight * x;
    dy += sample_weight * y;
    weight += sample_weight;
  }
};

/// The row with most of the upper (lower) edge, or the box's side where no row stands out.
int upper_edge_row(const POLY_STEP& outline);
int lower_edge_row(const POLY_STEP& outline);

/// From the centre of the lower half to that of the upper one; (0, 0) when that is no slant.
I2COORD centroid_slant(const POLY_STEP& outline);

/// Adds the strokes that cross the middle of the band from top to bottom; 1/k of it is left out at each end.
void add_stroke_slant(const POLY_STEP& outline, int top, int bottom, int k, SlantSum& sum);

/// Adds pairs of points above and below the middle of a round side.
void add_round_side_slant(const POLY_STEP& outline, int top, int bottom, bool left_side, SlantSum& sum);

/// Which sides of a letter tell its slant.
enum class SlantSides : uint8_t { all = 1, left = 2, right = 3, outer = 4 };

struct CrossingRows {
  int top;
  int bottom;
  // Where the two rows lie between bottom (0) and top (1).
  float upper_share;
  float lower_share;
};
/// From where the sides cross the lower row to where they cross the upper one; (0, 1) when they don't.
/// Slants up to `limit` rows a column are rounded up. With `straight_is_upright`, a long side without a step sideways
/// means no slant.
I2COORD crossing_slant(const POLY_STEP& outline, const CrossingRows& rows, SlantSides sides, int limit,
                       bool straight_is_upright);

/// The centre of the ink; with children, less their holes.
F4COORD fit_axis(const POLY_STEP& outline, bool with_children);

}  // namespace tevk
