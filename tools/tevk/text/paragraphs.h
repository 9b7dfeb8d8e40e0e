#pragma once
#include <climits>
#include <span>
#include <vector>

#include "tools/tevk/text/printed_line.h"

namespace tevk {

/// For lines with these baselines, whether each is further from the one above than lines of a paragraph are. These are
/// at most `widest_usual` apart.
std::vector<bool> stand_apart(std::span<const int> baselines, int widest_usual = INT_MAX);

/// Of the lines of a page, in font sizes; 0 when they don't tell.
double usual_line_distance(std::span<const PrintedLine> lines);

/// For each line of a zone, whether a paragraph begins with it. The first one begins none. `line_distance` is the usual
/// one of the page.
std::vector<bool> paragraph_starts(PrintedZone zone, double line_distance);

/// Whether a paragraph goes on from the end of one zone in the next one, as from column to column.
bool goes_on(PrintedZone zone, PrintedZone next);

}  // namespace tevk
