#include "engine/blocking/pitch/dot_matrix.h"

namespace tevk {

void detect_dot_matrix(const ISLIST<POLY_REGN>&, int) {}
void estimate_cell_widths(POLY_REGN&, int) {}

}  // namespace tevk
