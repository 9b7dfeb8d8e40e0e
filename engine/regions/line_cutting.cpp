#include "engine/regions/line_cutting.h"

namespace tevk {

void cut_line_at_box(POLY_REGN&, DLIST_ITERATOR<TEXT_LINE>&, const I2BOX&) {}
int compare_lines(const TEXT_LINE*, const TEXT_LINE*) { return 0; }
int compare_area_desc(const POLY_REGN*, const POLY_REGN*) { return 0; }

}  // namespace tevk
