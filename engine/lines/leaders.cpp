/*
 * Provides a FindLeaders that does nothing and leaves the page unchanged.
 */
#include "engine/lines/page_lines.h"

namespace tevk {

void FindLeaders(CPage&, const DLIST<POLY_BASE>&, bool) {}

}  // namespace tevk
