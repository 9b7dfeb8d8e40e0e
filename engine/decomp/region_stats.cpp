#include "engine/decomp/region_stats.h"

namespace tevk {

SubtreeStats child_type_stats(const POLY_BASE&) { return {}; }
int text_group_area(const POLY_BASE&) { return 0; }
bool subtree_has_nontext(const POLY_BASE&) { return false; }
bool list_has_region(const DLIST<POLY_BASE>&) { return false; }
void retype_weak_text_regions(DLIST<POLY_BASE>&, int) {}

}  // namespace tevk
