#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Measures the gaps between the letters and words of each font, and notes them on lines that are set wider or
/// narrower.
void collect_font_spacing_stats(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
