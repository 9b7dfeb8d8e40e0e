/*
 * Leaves the outline and the line it is given unchanged.
 */
#include "engine/lines/touching_edges.h"

namespace tevk {

void improve_touching_characters(TOUCHCHAR_WORK&, Direction, POLY_STEP&, SEGMENT_LINE&) {}

}  // namespace tevk
