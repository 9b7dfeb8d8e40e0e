/*
 * Converts between outlines and boxes; when the boxes yield no piece, the region keeps the outline
 * it has, otherwise it copies the steps before the pieces are freed.
 */
#include "engine/regions/outlines/covering_boxes.h"

#include "engine/model/outlines/polygon_rects.h"
#include "engine/model/regions/region.h"

namespace tevk {

std::vector<I2BOX> covering_boxes(const POLY_VECT& outline) {
  std::vector<I2BOX> boxes;
  for (const tagRECT& rect : polygon_to_rects(outline)) boxes.push_back(to_box(rect));
  return boxes;
}

void set_outline_round(POLY_REGN& region, std::span<const I2BOX> boxes) {
  const OwnedNodes pieces = boxes_to_union_outline(boxes);
  if (const POLY_REGN* first = as_region(pieces.front())) region.copy_steps(*first);
}

}  // namespace tevk
