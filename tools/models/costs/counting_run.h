#pragma once
#include <functional>

#include "tools/models/costs/cost_counts.h"

namespace tevk {

/// Counts pages 0 to `pages` - 1 in a process for each core: the engine works on one page at a time. Throws
/// std::runtime_error when a process fails.
CostCounts count_pages(int pages, const std::function<CostCounts(int page)>& count_page);

}  // namespace tevk
