#pragma once
#include <functional>

#include "tools/models/costs/cost_counts.h"

namespace tevk {

/// Counts pages 0 to `pages` - 1 on all cores, in processes, as the engine works on one page at a time. Each process
/// takes the same pages on any machine: what the engine keeps from one page to the next can't change the counts. Throws
/// std::runtime_error when a process fails.
CostCounts count_pages(int pages, const std::function<CostCounts(int page)>& count_page);

}  // namespace tevk
