#pragma once
// A cell's readings, the best first.
#include <optional>

#include "engine/fwx/fwx_types.h"

namespace tevk {

/// Adds a reading, or its vote to the same one that is there. One that the language hasn't got is left out.
void fwx_add_candidate(FWX_CELL& cell, FWX_CANDIDATE reading);
/// Behind those that are as good.
void fwx_insert_candidate(FWX_CELL& cell, FWX_CANDIDATE candidate);
void fwx_sort_candidates(FWX_CELL& cell);
/// Makes the first one the best, or adds the code when there is no first one. Answers the best score.
int fwx_promote_candidate(FWX_CELL& cell, FWX_CANDIDATE* first, FWX_CANDIDATE* second, uint8_t code);

/// The code of a candidate that is one character; none for several.
std::optional<uint8_t> fwx_single_code(const FWX_CANDIDATE& candidate);
/// A score for what an output of a network says.
int fwx_activation_score(int activation);

}  // namespace tevk
