#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Measures the gaps between the letters and words of each font.
void collect_font_spacing_stats(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
