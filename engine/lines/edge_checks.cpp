/*
 * Offers a classify_lines that leaves every line it is given unchanged.
 */
#include "engine/lines/edge_pairing.h"

namespace tevk {

void classify_lines(Direction, POLY_STEP&, int, DLIST<SEGMENT_LINE>&) {}

}  // namespace tevk
