#pragma once
#include <span>
#include <vector>

#include "tools/tevk/text/printed_line.h"

namespace tevk {

/// For lines with these baselines, whether each is further from the one above than lines of a paragraph are.
std::vector<bool> stand_apart(std::span<const int> baselines);

/// For each line of a zone, whether a paragraph begins with it. The first one begins none.
std::vector<bool> paragraph_starts(PrintedZone zone);

/// Whether a paragraph goes on from the end of one zone in the next one, as from column to column.
bool goes_on(PrintedZone zone, PrintedZone next);

}  // namespace tevk
