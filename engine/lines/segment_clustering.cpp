/*
 * Leaves segments, lines and crooked ends as they are; both functions do nothing.
 */
#include "engine/lines/segment_clustering.h"

namespace tevk {

void cluster_segments(Direction, double, DLIST<LINE_SEGMENT>&, DLIST<SEGMENT_LINE>&, int) {}
void trim_crooked_ends(Direction, DLIST<SEGMENT_LINE>&) {}

}  // namespace tevk
