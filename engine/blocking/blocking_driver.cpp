/*
 * Answers that the page lies upright; the other steps take their arguments and do nothing.
 */
#include "engine/blocking/blocking_driver.h"

namespace tevk {

PageLayout run_blocking(BlockingPage&, bool) { return PageLayout::upright; }
void make_polygons(BlockingPage&) {}
void prechop_regions(const ISLIST<POLY_REGN>&, const PIXELS&, CLASSIFIER_SLOT*) {}
void flatten_lines_to_groups(const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
