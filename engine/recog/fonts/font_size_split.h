#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Goes over the fonts of words by those of the words beside them: one between two words of a font takes that, and one
/// whose size doesn't fit its font gives that the size of its neighbour's.
void assign_fonts_size_split(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
