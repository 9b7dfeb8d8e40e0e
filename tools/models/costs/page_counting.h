#pragma once
// Reads a printed page with the engine and counts where it is right.
#include "tools/models/costs/cost_counts.h"
#include "tools/models/printing/printed_page.h"

namespace tevk {

/// By the keys that `agreement.h`, `context_keys.h` and `word_keys.h` tell; when these change, counts are of no more
/// use. A page with a smaller share of right readings counts nothing. Throws std::runtime_error when the engine can't
/// read the page.
CostCounts count_page(const PrintedPage& printed, double fewest_right);

}  // namespace tevk
