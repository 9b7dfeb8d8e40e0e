#pragma once
#include <vector>

#include "engine/tables/page_rules.h"
#include "engine/tables/text_pieces.h"

namespace tevk {

/// Where a table may stand: the rules of a grid, level ones alone, or none.
struct RuledArea {
  I2BOX box;
  RuleLines rules;
  bool has_all_rows = false;  // none go on beyond its rules

  bool is_grid() const { return !rules.uprights.empty(); }
  bool has_levels_alone() const { return rules.uprights.empty() && !rules.levels.empty(); }
  void fit_to_rules();
};

/// Rules that meet. Grids side by side with the same rows are one.
std::vector<RuledArea> ruled_areas(RuleLines rules, const std::vector<TextPiece>& pieces, int letter_height);

}  // namespace tevk
