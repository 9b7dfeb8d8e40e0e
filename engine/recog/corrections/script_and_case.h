#pragma once
// Greek and Cyrillic letters that look like Latin ones, like their own capitals, or like figures.
#include "engine/model/regions/region.h"

namespace tevk {

/// Writes each part of the regions' chosen words in one script, and Cyrillic letters in the case that their size and
/// their neighbours tell.
void correct_script_and_case(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
