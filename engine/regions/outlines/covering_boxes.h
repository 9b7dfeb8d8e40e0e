#pragma once
// Outlines along rows and columns, and the boxes that they cover.
#include <span>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

class POLY_REGN;
class POLY_VECT;

/// Boxes that cover what an outline encloses, from top to bottom.
std::vector<I2BOX> covering_boxes(const POLY_VECT& outline);
/// Gives a region the outline of the first piece that the boxes cover together, without its holes.
void set_outline_round(POLY_REGN& region, std::span<const I2BOX> boxes);

}  // namespace tevk
