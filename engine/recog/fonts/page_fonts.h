#pragma once
// The fonts of a page: words of one size, weight and slant.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Finds the fonts and gives every word one.
void assign_page_fonts(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
