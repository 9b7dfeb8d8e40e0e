#pragma once
// Reads a printed page with the engine and counts where it is right.
#include "tools/models/costs/cost_counts.h"
#include "tools/models/printing/printed_page.h"

namespace tevk {

/// Throws std::runtime_error when the engine can't read the page.
CostCounts count_page(const PrintedPage& printed);

}  // namespace tevk
