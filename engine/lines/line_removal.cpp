#include "engine/lines/line_removal.h"

namespace tevk {

void separate_touching_lines(const PIXELS&, DLIST<POLY_BASE>&, const LineSeparation&) {}
void separate_lines_in_list(TOUCHCHAR_WORK&, DLIST<POLY_BASE>&, const LineSeparation&) {}

}  // namespace tevk
