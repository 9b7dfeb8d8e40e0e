#pragma once
#include <vector>

#include "engine/tables/ruled_areas.h"

namespace tevk {

/// Areas between level rules that no upright one meets: those above each other with the same ends, as long as the text
/// between them stands in columns. `grids` stand in the way.
std::vector<RuledArea> areas_between_levels(std::vector<RuleLine> levels, const std::vector<RuledArea>& grids,
                                            const std::vector<TextPiece>& pieces, int letter_height);

}  // namespace tevk
