/*
 * Both pruning calls are empty, so segment lines pass through them unchanged.
 */
#include "engine/lines/pair_tidying.h"

namespace tevk {

void prune_segments_across(const TOUCHCHAR_WORK&, Direction, SEGMENT_LINE&) {}
void prune_segments_along(const TOUCHCHAR_WORK&, Direction, SEGMENT_LINE&) {}

}  // namespace tevk
