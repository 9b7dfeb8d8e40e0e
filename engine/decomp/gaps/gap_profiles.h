#pragma once
#include "engine/decomp/gaps/gap_search.h"

namespace tevk {

/// Appends the gaps that lie in the box. The text of `reach`, which may be smaller, tells where to look for them.
void find_gaps(const GapSearch& search, const I2BOX& reach, DLIST<CLUMP>& gaps);

}  // namespace tevk
