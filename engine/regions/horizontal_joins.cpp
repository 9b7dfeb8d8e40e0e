/*
 * Joins nothing: whatever the page and mode, it reports zero joins.
 */
#include "engine/regions/horizontal_joins.h"

namespace tevk {

int join_regions_horizontally(BlockingPage&, JoinMode) { return 0; }

}  // namespace tevk
