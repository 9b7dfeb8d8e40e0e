#pragma once
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;

/// Whether groups are printed as cleanly, and stand as level, as the numbers and names in a chart.
bool is_clear_label(const DLIST<CHAR_GROUP>& groups);

}  // namespace tevk
