#pragma once
#include <vector>

#include "engine/tables/parse_table.h"

namespace tevk {

/// Tables without rules: rows with wide gaps, in zones or across those that stand side by side.
std::vector<FoundTable> open_tables(const std::vector<std::vector<TextPiece>>& zones, int letter_height);

}  // namespace tevk
