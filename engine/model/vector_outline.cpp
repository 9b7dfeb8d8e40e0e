/*
 * Turns an outline's frame, steps and, if asked, children: with Turn::Right a step (3, 1) becomes
 * (-1, 3).
 */
#include "engine/model/vector_outline.h"

namespace tevk {

void POLY_VECT::rotate(Turn turn, I2COORD extent, bool with_children) {
  rotate_frame(turn, extent);
  for (I2COORD& step : std::span(steps_.get(), steps().size())) {
    step = turn == Turn::Right ? I2COORD(-step.y, step.x) : I2COORD(step.y, -step.x);
  }
  if (with_children) rotate_children(turn, extent);
}

}  // namespace tevk
