#pragma once
#include "engine/model/chain_outline.h"

namespace tevk {

/// Chains nested deeper than this aren't letters any more, and each level takes stack.
constexpr int kDeepestNesting = 1000;

/// Calls `visit` for the chain and for the chains in it, so many levels down.
template <class Visit>
void for_nested_chains(const POLY_STEP& chain, int levels, const Visit& visit) {
  visit(chain);
  if (levels <= 0) return;
  for (const POLY_BASE* child : chain.children) {
    if (const POLY_STEP* inner = as_chain(child)) for_nested_chains(*inner, levels - 1, visit);
  }
}

}  // namespace tevk
