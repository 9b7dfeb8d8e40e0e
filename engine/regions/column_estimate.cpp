/*
 * Answers with an empty list and leaves the page unchanged.
 */
#include "engine/regions/columns.h"

namespace tevk {

DLIST<POLY_BASE> estimate_columns(BlockingPage&) { return {}; }

}  // namespace tevk
