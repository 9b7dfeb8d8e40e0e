/*
 * Offers a pair_edges that returns at once and leaves the lines unchanged.
 */
#include "engine/lines/edge_pairing.h"

namespace tevk {

void pair_edges(const TOUCHCHAR_WORK&, POLY_STEP&, const EdgeSearch&, SegmentLines&) {}

}  // namespace tevk
