#pragma once
// Reads a cell: templates first, then the checks that tell look-alikes apart.
#include <string_view>

#include "engine/fwx/fwx_types.h"
#include "engine/model/groups/line_rows.h"

namespace tevk {

/// Fills in the cell's candidates. Whether it looks like one of the strokes that are hard to tell apart.
bool fwx_classify_cell(FWX_CELL& cell, const LineRows& rows);

// The list of candidates
struct FWX_READING {
  std::string_view codes;
  int score = 0;
  uint16_t votes = 0;
  uint8_t size_class = 0;
  uint8_t case_class = 0;
};
/// Adds a reading, or its vote to the same one that is there. One that the language hasn't got is left out.
void fwx_add_candidate(FWX_CELL& cell, const FWX_READING& reading);
void fwx_sort_candidates(FWX_CELL& cell);
/// Makes the first one the best, or adds the code when there is no first one. Answers the best score.
int fwx_promote_candidate(FWX_CELL& cell, FWX_CANDIDATE* first, FWX_CANDIDATE* second, uint8_t code);
/// A score for what an output of a network says.
int fwx_activation_score(int activation);

// Rules behind the templates
void fwx_stem_rule(FWX_CELL& cell, bool strict);
void fwx_cyrillic_rule(FWX_CELL& cell);

}  // namespace tevk
