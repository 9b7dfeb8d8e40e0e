#pragma once
// Tables with rules come as a zone for each cell.
#include <cstddef>
#include <span>

#include "tools/tevk/text/printed_line.h"

namespace tevk {

/// Whether a zone holds the short numbers of items, in brackets or not.
bool is_numbering(PrintedZone zone);

/// Marks zones that begin beside the one before them, as cells do, and numbers that stand one below the other, each in
/// a cell, as forms have them, or in a zone behind its title.
void mark_cells(std::span<PrintedLine> lines);

/// How many zones, from the first one on, are cells of a table that come row by row.
std::size_t count_cells(std::span<const PrintedZone> zones);

}  // namespace tevk
