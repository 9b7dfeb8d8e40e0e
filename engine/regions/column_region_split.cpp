/*
 * Splits nothing: the regions of the page stay as they are.
 */
#include "engine/regions/columns.h"

namespace tevk {

void split_regions_by_columns(BlockingPage&) {}

}  // namespace tevk
