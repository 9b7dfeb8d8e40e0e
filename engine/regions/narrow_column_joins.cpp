/*
 * Leaves the page as it is: both joins answer 0.
 */
#include "engine/regions/vertical_joins.h"

namespace tevk {

int join_digit_columns(BlockingPage&, bool) { return 0; }
int join_marker_columns(BlockingPage&, bool) { return 0; }

}  // namespace tevk
