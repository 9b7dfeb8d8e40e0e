#pragma once
#include "engine/fwx/templates/template_search.h"

namespace tevk {

/// Adds the characters that the matched classes stand for to the cell's candidates, but for those below the score.
void fwx_candidates_expand(FWX_CELL& cell, const FWX_MATCHES& found, int least_score);

}  // namespace tevk
