#pragma once
// The adaptive matcher: it learns the characters of a page from the words that are surely right.
#include "engine/debug/classifier_slot.h"

namespace tevk {

ClassifierPlugin amm_plugin();

// These switch off what was learnt of characters that look like others, and answer how much of it.
int amm_precore_pass();
int amm_remove_ambigs_pass();
/// Puts what was learnt in an order that searches go faster in.
void amm_build_tree();

/// Whether most samples behind a choice of 'i' had their dot joined to the stroke; `t` is the choice's.
bool amm_i_group_majority(int t);

}  // namespace tevk
