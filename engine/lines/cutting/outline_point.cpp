/*
 * Walks an outline's steps until they arrive on the middle row, then uses the direction of arrival
 * and the sign of the area to tell on which side of that run the inside lies. The answer is
 * halfway to the nearest later crossing on that side, or the outline's start when no such place is
 * found.
 */
#include "engine/lines/cutting/outline_point.h"

#include <algorithm>
#include <cstdlib>

#include "engine/model/outlines/chain_outline.h"

namespace tevk {

I2COORD outline_mid_height_point(const POLY_STEP& outline) {
  const I2BOX& box = outline.box;
  if (std::min(box.width(), box.height()) < 2 || std::max(box.width(), box.height()) < 3) return box.centre();

  // Where the outline first comes to the row, and how far it then stays on it.
  const int row = box.centre().y;
  auto step = outline.steps().begin();
  const auto end = outline.steps().end();
  Direction arrival = EAST;
  do {
    arrival = static_cast<Direction>((*step).code);
    ++step;
    if (!(step != end)) return outline.start;
  } while ((*step).y != row);
  const int first = (*step).x;
  int last = first;
  for (; step != end && (*step).y == row; ++step) last = (*step).x;

  const bool inside_is_left = (arrival == NORTH && outline.area > 0) || (arrival == SOUTH && outline.area < 0);
  const int near_side = inside_is_left ? std::min(first, last) : std::max(first, last);
  int far_side = inside_is_left ? box.left : box.right;
  // With the inside on the left, a near side of 10 and crossings at 3 and 7, the far side becomes
  // 7 and the point's x 8.
  for (; step != end; ++step) {
    const ChainStep at = *step;
    if (at.y != row) continue;
    if (inside_is_left ? far_side < at.x && at.x < near_side : near_side < at.x && at.x < far_side) far_side = at.x;
  }
  if (std::abs(near_side - far_side) <= 1) return outline.start;
  return {(near_side + far_side) / 2, row};
}

}  // namespace tevk
