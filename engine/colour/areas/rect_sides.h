#pragma once
#include <array>

#include "engine/model/outlines/vector_outline.h"

namespace tevk {

class CPage;

/// Where a rectangle with rough sides means to lie.
I2BOX fit_rect_sides(const POLY_VECT& outline);

/// The vertices that lie farthest towards the corners of the box: top left, bottom left, bottom right, top right, as an
/// outline runs. For holes, the corners themselves.
struct OutlineCorner {
  int vertex;
  I2COORD point;
};
std::array<OutlineCorner, 4> outline_corner_points(const POLY_VECT& outline);

/// How far an outline runs between two vertices, and how much of that lies off the straight line between them.
struct PathLengths {
  int64_t all = 0;
  int64_t off = 0;
};
/// The share that lies off, in percent. The lengths are added to `total`.
int path_deviation_percent(const POLY_VECT& outline, int from, int to, int tolerance, PathLengths& total);

/// Whether rule lines of the page are all four sides of a rectangle.
bool is_line_frame(const CPage& page, const POLY_VECT& rectangle);

}  // namespace tevk
