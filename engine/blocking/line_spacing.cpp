#include "engine/blocking/block_records.h"

namespace tevk {

bool measure_line_spacing_linear(BK_REGN&, const POLY_REGN&) { return false; }
void measure_line_spacing(BK_REGN&, const POLY_REGN&) {}
void measure_line_alignment(BK_REGN&, POLY_REGN&) {}

}  // namespace tevk
