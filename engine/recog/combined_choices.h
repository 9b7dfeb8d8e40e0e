#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Makes one scored choice of what the classifiers say for each reading of a character, now that its neighbours are
/// known. Reports 25 to 30 percent.
void setup_combination_choices(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
