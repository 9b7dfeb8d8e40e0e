#pragma once
#include <algorithm>
#include <vector>

#include "engine/tables/ruled_areas.h"
#include "engine/tables/text_rows.h"

namespace tevk {

/// A table in the making.
struct TableDraft {
  const RuledArea& area;
  RuledArea whole;  // with entries outside of the rules
  int letter_height;
  int near;  // sides this close are one, in pixels
  std::vector<TextRow> rows = {};
  std::vector<int> rule_xs = {};  // where the area's rules are
  std::vector<int> rule_ys = {};
  std::vector<int> xs = {};  // sides of its columns, from the first one to the last one
  std::vector<int> ys = {};
  bool is_parted_by_text = false;  // rules alone don't tell its rows and columns

  int column_of(const TextPiece& piece) const {
    return static_cast<int>(std::ranges::upper_bound(xs, piece.middle()) - xs.begin()) - 1;
  }
};

}  // namespace tevk
