#pragma once
#include "engine/model/regions/region.h"

namespace tevk {

/// Puts right which Cyrillic letters are capitals, by their heights in all lines, and which figures are letters.
void correct_cyrillic_case(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
