#pragma once
#include "host/base/list.h"

namespace tevk {

class CHAR_RESULT;

/// Orders the results that start at a group by the cost of their first choices, the best first.
void sort_group_results(SLIST<CHAR_RESULT>& results);

}  // namespace tevk
