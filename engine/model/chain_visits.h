#pragma once
#include <array>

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

/// Calls `visit` with each vertical step. Collects them first, without a branch: no processor can predict which way
/// an outline turns.
template <class Visit>
void for_vertical_steps(const POLY_STEP& chain, const Visit& visit) {
  std::array<ChainStep, 64> found;
  std::size_t count = 0;
  auto visit_found = [&] {
    for (std::size_t i = 0; i < count; ++i) visit(found[i]);
    count = 0;
  };
  for (ChainStep step : chain.steps()) {
    found[count] = step;
    count += step.is_vertical();
    if (count == found.size()) visit_found();
  }
  visit_found();
}

}  // namespace tevk
