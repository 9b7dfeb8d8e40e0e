/*
 * Answers the centre of the outline's box, whatever its shape.
 */
#include "engine/lines/outline_point.h"

#include "engine/model/outlines/chain_outline.h"

namespace tevk {

I2COORD outline_mid_height_point(const POLY_STEP& outline) { return outline.box.centre(); }

}  // namespace tevk
