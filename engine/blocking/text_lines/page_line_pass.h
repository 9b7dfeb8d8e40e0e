#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
class SKEW_LINE_SET;

/// Finds rows, common text edges and gaps over the whole page, and drops groups that are texture.
void find_page_lines(const ISLIST<POLY_REGN>& regions, int resolution, SKEW_LINE_SET& lines);

}  // namespace tevk
