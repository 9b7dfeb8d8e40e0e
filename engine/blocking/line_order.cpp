#include "engine/blocking/line_assign.h"

namespace tevk {

void sort_and_merge_lines(DLIST<TEXT_LINE>&) {}
void join_and_refit_lines(POLY_REGN&, int, double) {}

}  // namespace tevk
