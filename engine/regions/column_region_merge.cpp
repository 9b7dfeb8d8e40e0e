/*
 * Joins nothing: the page and the given columns stay unchanged.
 */
#include "engine/regions/columns.h"

namespace tevk {

void merge_regions_in_columns(BlockingPage&, DLIST<POLY_BASE>&) {}

}  // namespace tevk
