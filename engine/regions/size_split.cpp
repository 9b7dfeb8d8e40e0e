/*
 * Leaves the page unchanged, and the line search returns null.
 */
#include "engine/regions/region_stages.h"

namespace tevk {

void size_split(BlockingPage&) {}
TEXT_LINE* box_fits_line_band(const CHAR_GROUP&, const DLIST<TEXT_LINE>&) { return nullptr; }

}  // namespace tevk
