#pragma once
#include "engine/model/outlines/chain_outline.h"

namespace tevk {

/// Whether an outline lies in another one, as the holes of letters do.
inline bool is_inner_outline(const POLY_STEP& outline) { return as_chain(outline.parent) != nullptr; }

/// Calls `visit` for each outline directly inside another one.
template <class Visit>
void for_inner_outlines(POLY_STEP& outline, Visit visit) {
  for (POLY_BASE* node : outline.children) {
    if (POLY_STEP* inner = as_chain(node)) visit(*inner);
  }
}

}  // namespace tevk
