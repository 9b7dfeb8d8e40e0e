#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Gives every letter the rows that its word's font tells.
void check_letter_heights_vs_fonts(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
