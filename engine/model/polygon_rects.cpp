/*
 * Answers with an empty list for every outline, whatever its shape.
 */
#include "engine/model/polygon_rects.h"

namespace tevk {

std::vector<tagRECT> polygon_to_rects(const POLY_VECT&) { return {}; }

}  // namespace tevk
