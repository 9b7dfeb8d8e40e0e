#include "engine/blocking/text_lines/page_line_pass.h"

namespace tevk {

void find_page_lines(const ISLIST<POLY_REGN>&, int, SKEW_LINE_SET&) {}

}  // namespace tevk
