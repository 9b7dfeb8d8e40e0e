/*
 * Measures how an outline with rough sides compares with a rectangle. The vertices farthest
 * towards the corners split the walk round the outline into four sides, and the long steps on
 * each, averaged by length, tell where the side lies; a second pass drops steps far from that
 * first estimate. Other functions measure how far a stretch of the outline strays from a straight
 * line and whether rule lines run along a rectangle's sides.
 */
#include "engine/colour/areas/rect_sides.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstdlib>
#include <optional>
#include <vector>

#include "host/page/page.h"

namespace tevk {
namespace {

// The values also index the corners and the sums: side i starts at corner i.
enum RectSide { left_side, bottom_side, right_side, top_side };  // in the order in which an outline runs along them

/// The mean place of the long steps along a side.
struct SidePlace {
  int64_t sum = 0;
  int length = 0;

  void add(int place, int steps) {
    sum += int64_t{place} * steps;
    length += steps;
  }
  int place_or(int otherwise) const {
    constexpr int kLeast = 8;
    // Rounds to the nearest: 10 steps at 10 and 20 at 11 give 670 / 60, so 11.
    return length > kLeast ? static_cast<int>((2 * sum + length) / (2 * length)) : otherwise;
  }
};
using SidePlaces = std::array<SidePlace, 4>;

/// The side that each step runs along: they change at the outermost vertices.
std::vector<RectSide> sides_of_steps(const POLY_VECT& outline) {
  const std::array<OutlineCorner, 4> corners = outline_corner_points(outline);
  // Steps before the first corner belong to the side whose corner comes last in the walk. With
  // corners at vertices 2, 5, 7 and 9, steps 0 and 1 run along the top. For holes, where each
  // vertex is -1, the steps count as left, and `fit_rect_sides` falls back to the box.
  const auto last = std::ranges::max_element(corners, {}, &OutlineCorner::vertex);
  auto side = static_cast<RectSide>(last - corners.begin());
  std::vector<RectSide> sides;
  for (int step = 0; step < outline.step_count; ++step) {
    for (int i = 0; i < 4; ++i) {
      if (corners[i].vertex == step) side = static_cast<RectSide>(i);
    }
    sides.push_back(side);
  }
  return sides;
}

/// With an estimate, only steps near its sides count.
SidePlaces measure_sides(const POLY_VECT& outline, const std::vector<RectSide>& sides,
                         const std::optional<I2BOX>& estimate) {
  constexpr int kLong = 16;
  constexpr double kTolerance = 0.035;
  const auto is_near = [&](RectSide side, int place) {
    if (!estimate) return true;
    const bool is_upright = side == left_side || side == right_side;
    const int size = is_upright ? estimate->width() : estimate->height();
    const int expected = side == left_side     ? estimate->left
                         : side == right_side  ? estimate->right
                         : side == bottom_side ? estimate->bottom
                                               : estimate->top;
    // A width of 1010 lets left and right stray by less than 35, a width of 200 by less than 16.
    return std::abs(place - expected) < std::max(kLong, static_cast<int>(size * kTolerance));
  };
  SidePlaces places;
  std::size_t i = 0;
  for (const VectorEdge edge : outline.edges()) {
    const RectSide side = sides[i++];
    const bool is_upright = side == left_side || side == right_side;
    // Positive when the step goes the way its side runs: down the left, right along the bottom, up
    // the right, left along the top. Steps back come out negative and drop out.
    const int along = (is_upright ? edge.dy : edge.dx) * (side == left_side || side == bottom_side ? 1 : -1);
    const int place = is_upright ? edge.x + edge.dx / 2 : edge.y + edge.dy / 2;
    if (along > kLong && is_near(side, place)) places[side].add(place, along);
  }
  return places;
}

I2BOX box_of(const SidePlaces& places, const I2BOX& otherwise) {
  return {places[left_side].place_or(otherwise.left), places[top_side].place_or(otherwise.top),
          places[right_side].place_or(otherwise.right), places[bottom_side].place_or(otherwise.bottom)};
}

}  // namespace

I2BOX fit_rect_sides(const POLY_VECT& outline) {
  const std::vector<RectSide> sides = sides_of_steps(outline);
  const SidePlaces rough = measure_sides(outline, sides, {});
  const bool has_all = std::ranges::none_of(rough, [](const SidePlace& side) { return side.length == 0; });
  if (!has_all) return outline.box;
  const I2BOX estimate = box_of(rough, outline.box);
  return box_of(measure_sides(outline, sides, estimate), estimate);
}

std::array<OutlineCorner, 4> outline_corner_points(const POLY_VECT& outline) {
  const I2BOX& box = outline.box;
  std::array<OutlineCorner, 4> corners{
      {{-1, box.top_left()}, {-1, {box.left, box.bottom}}, {-1, box.bottom_right()}, {-1, {box.right, box.top}}}};
  if (outline.area < 0) return corners;
  // Top left wants the least x + y: (3, 4) reaches -7 and beats (10, 0) with -10. On a tie the
  // earlier vertex stays.
  constexpr std::array<I2COORD, 4> kDirections{{{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}};
  std::array<int, 4> reached;
  reached.fill(INT_MIN);
  int vertex = 0;
  for (const VectorEdge edge : outline.edges()) {
    for (int i = 0; i < 4; ++i) {
      const int reach = kDirections[i].x * edge.x + kDirections[i].y * edge.y;
      if (reach > reached[i]) reached[i] = reach, corners[i] = {vertex, {edge.x, edge.y}};
    }
    ++vertex;
  }
  return corners;
}

int path_deviation_percent(const POLY_VECT& outline, int from, int to, int tolerance, PathLengths& total) {
  std::vector<VectorEdge> edges;
  for (const VectorEdge edge : outline.edges()) edges.push_back(edge);
  const VectorEdge &start = edges[from], &end = edges[to];
  const int dx = end.x - start.x, dy = end.y - start.y;
  const bool is_flat = std::abs(dx) >= std::abs(dy);
  // Dividing by the longer of the two keeps the slope between -1 and 1 and the divisor from being
  // zero.
  const double slope = dx == 0 && dy == 0 ? 0 : is_flat ? double(dy) / dx : double(dx) / dy;
  PathLengths path;
  for (int i = from; i != to; i = (i + 1) % outline.step_count) {
    const VectorEdge& edge = edges[i];
    const double x = edge.x + edge.dx / 2.0 - start.x, y = edge.y + edge.dy / 2.0 - start.y;
    const int length = std::abs(is_flat ? edge.dx : edge.dy);
    path.all += length;
    // From (0, 0) to (100, 10), a step centred on (50, 12) should lie at 5; it is 7 off, measured
    // straight down and not at right angles to the line.
    if (std::abs(is_flat ? y - slope * x : x - slope * y) > tolerance) path.off += length;
  }
  total.all += path.all;
  total.off += path.off;
  return path.all > 0 ? static_cast<int>(path.off * 100 / path.all) : 0;
}

bool is_line_frame(const CPage& page, const POLY_VECT& rectangle) {
  const auto are_near = [](int x, int y, int other_x, int other_y) {
    constexpr int64_t kNear = 1000;  // squared
    const int64_t dx = x - other_x, dy = y - other_y;
    // Less than 32 units apart: distances of 30 and 9 pass with 981, 30 and 10 don't.
    return dx * dx + dy * dy < kNear;
  };
  int drawn = 0;
  for (const VectorEdge side : rectangle.edges()) {
    const auto runs_along = [&](const RLINE& line) {
      return (are_near(line.x1, line.y1, side.x, side.y) && are_near(line.x2, line.y2, side.end_x(), side.end_y())) ||
             (are_near(line.x2, line.y2, side.x, side.y) && are_near(line.x1, line.y1, side.end_x(), side.end_y()));
    };
    bool is_drawn = false;
    for (int i = 0; i < page.LineCount(); ++i) is_drawn = is_drawn || runs_along(page.Line(i));
    drawn += is_drawn;
  }
  return drawn == 4;
}

}  // namespace tevk
