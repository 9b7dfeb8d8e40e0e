#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Numbers the regions anew in the order of their numbers, equal ones by their place. The list stays as it is.
void sort_regions_by_order(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
