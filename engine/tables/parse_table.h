#pragma once
#include <optional>
#include <vector>

#include "engine/tables/ruled_areas.h"
#include "host/page/table.h"

namespace tevk {

struct FoundTable {
  I2BOX box;
  int rows = 0;
  int columns = 0;
  int filled = 0;  // cells with text
  CTable table;
};

/// The table that stands in an area; none when it is something else.
std::optional<FoundTable> parse_table(const RuledArea& area, const std::vector<TextPiece>& pieces, int letter_height);
/// The same where somebody told that there is a table: none only without text.
std::optional<FoundTable> parse_told_table(const RuledArea& area, const std::vector<TextPiece>& pieces,
                                           int letter_height);

}  // namespace tevk
