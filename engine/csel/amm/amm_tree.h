#pragma once
// Prototypes that are alike hang together below a node, so that a search can pass by all of them at once.
#include "engine/csel/amm/amm_search.h"
#include "engine/csel/amm/amm_state.h"

namespace tevk {

/// Puts all prototypes that characters are laid on by their text line into a new tree.
void amm_build_tree();

/// Searches a node and what hangs below it for matches nearer than the limit.
void amm_search_tree(const AMM_IMAGE& image, const AMM_NODE& node, float limit, const OtherChoices& others,
                     AMM_CANDIDATES& candidates);

}  // namespace tevk
