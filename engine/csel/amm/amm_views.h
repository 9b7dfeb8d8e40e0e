#pragma once
// Pictures of what the adaptive matcher has learnt, and of how it lays letters on that, in the debug folder.
#include "engine/csel/amm/amm_search.h"
#include "host/base/parameter.h"

namespace tevk {

/// The prototype with this serial number is drawn as soon as the parameter is set.
inline INT_THRESHOLD amm_show_serial{0};
void amm_show_proto(INT_THRESHOLD& serial);

/// A class whose letters are drawn: its first code, and above 16 bits its second.
inline INT_THRESHOLD amm_watched_class{0};
/// What is drawn of them; bits are told where they are asked for.
void amm_set_flags(uint32_t flags);
void amm_show_learning(const AMM_GROUP& group, const AMM_IMAGE& sample);
void amm_show_search(const AMM_IMAGE& image, const AMM_CANDIDATES& found);

/// Draws the tree of prototypes, a row for each node.
void amm_show_tree_wait();

}  // namespace tevk
