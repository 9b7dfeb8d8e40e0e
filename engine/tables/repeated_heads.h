#pragma once
#include <vector>

#include "engine/tables/ruled_areas.h"

namespace tevk {

/// Tables below each other may have the same columns. Each begins with the same heads: what stands from these on is an
/// area of its own. Grids have rules that part them.
std::vector<RuledArea> part_at_heads(const RuledArea& area, const std::vector<TextPiece>& pieces, int letter_height);

}  // namespace tevk
