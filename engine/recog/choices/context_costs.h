#pragma once
// What a result's shape and neighbours say of it.
#include "engine/model/groups/char_result.h"
#include "engine/recog/choices/context_keys.h"

namespace tevk {

/// Sets the costs of the result among its neighbours and answers the least of them. `context_class` selects the
/// model's trees.
int score_result(CHAR_RESULT& result, const POLY_REGN& region, int context_class = kOwnContext);

/// Tells a scored choice what its width among its neighbours says of it.
void set_second_cost(CHOICE& choice, const CHAR_RESULT& result, int font_id, const POLY_REGN& region);

}  // namespace tevk
