#pragma once
#include <vector>

#include "engine/tables/ruled_areas.h"
#include "engine/tables/text_pieces.h"

namespace tevk {

/// A ruled area with what belongs to its table outside of the rules: names of rows on the left, heads above and sums
/// below a grid, further rows above and below level rules. Rules reach as far.
RuledArea with_outer_entries(const RuledArea& area, const std::vector<TextPiece>& pieces, int letter_height);

}  // namespace tevk
