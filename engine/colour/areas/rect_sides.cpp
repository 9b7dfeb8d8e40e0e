#include "engine/colour/areas/rect_sides.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstdlib>
#include <optional>
#include <vector>

namespace tevk {
namespace {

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
    return length > kLeast ? static_cast<int>((2 * sum + length) / (2 * length)) : otherwise;
  }
};
using SidePlaces = std::array<SidePlace, 4>;

/// The side that each step runs along: they change at the outermost vertices.
std::vector<RectSide> sides_of_steps(const POLY_VECT& outline) {
  struct Corner {
    RectSide opens;
    int x, y;  // the direction in which it lies
    int vertex = 0;
    int reach = INT_MIN;
  };
  std::array<Corner, 4> corners{{{left_side, -1, -1}, {bottom_side, -1, 1}, {right_side, 1, 1}, {top_side, 1, -1}}};
  int i = 0;
  for (const VectorEdge edge : outline.edges()) {
    for (Corner& corner : corners) {
      const int reach = corner.x * edge.x + corner.y * edge.y;
      if (reach > corner.reach) corner.reach = reach, corner.vertex = i;
    }
    ++i;
  }
  RectSide side = std::ranges::max_element(corners, {}, &Corner::vertex)->opens;
  std::vector<RectSide> sides;
  for (int step = 0; step < outline.step_count; ++step) {
    for (const Corner& corner : corners) {
      if (corner.vertex == step) side = corner.opens;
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
    return std::abs(place - expected) < std::max(kLong, static_cast<int>(size * kTolerance));
  };
  SidePlaces places;
  std::size_t i = 0;
  for (const VectorEdge edge : outline.edges()) {
    const RectSide side = sides[i++];
    const bool is_upright = side == left_side || side == right_side;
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

}  // namespace tevk
