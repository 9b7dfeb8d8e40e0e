#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Gives every character its first codes, by one classifier after the other. Reports 0 to 20 percent.
void preclassify_groups(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
