#pragma once
#include <cstddef>

#include "engine/decomp/groups/line_part_records.h"

namespace tevk {

/// The first piece that doesn't come before a point, counted along the line and then across it.
std::size_t part_from(const PieceLine& line, int along, int across);
/// Sorts the pieces of a line, and drops those that lie far from the others beyond the line's ends.
void chain_parts(PieceLine& line);

}  // namespace tevk
