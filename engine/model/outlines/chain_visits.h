#pragma once
#include <algorithm>
#include <array>
#include <cstdint>

#include "engine/model/outlines/chain_outline.h"

namespace tevk {

constexpr int kStepsPerByte = 4;

/// How far the four steps of a code byte lead.
struct ByteMove {
  int8_t x = 0;
  int8_t y = 0;
};
inline constexpr auto kByteMoves = [] {
  std::array<ByteMove, 256> table{};
  for (int byte = 0; byte < 256; ++byte) {
    for (int shift = 0; shift < 8; shift += 2) {
      int code = byte >> shift & 3;
      table[byte].x = static_cast<int8_t>(table[byte].x + kStepX[code]);
      table[byte].y = static_cast<int8_t>(table[byte].y + kStepY[code]);
    }
  }
  return table;
}();

/// Calls `visit` with each step of a chain. Passes over four at a time where `matter_near(x, y)`, told the vertex of
/// the first of them, answers false. The others lie up to three steps away.
template <class MatterNear, class Visit>
void for_steps_that_matter(const POLY_STEP& chain, const MatterNear& matter_near, const Visit& visit) {
  int x = chain.start.x, y = chain.start.y, left = chain.step_count;
  for (const uint8_t codes : chain.packed_codes()) {
    if (!matter_near(x, y)) {
      x += kByteMoves[codes].x;
      y += kByteMoves[codes].y;
    } else {
      for (int i = 0; i < std::min(left, kStepsPerByte); ++i) {
        const ChainStep step{x, y, codes >> 2 * i & 3};
        visit(step);
        x += step.dx();
        y += step.dy();
      }
    }
    left -= kStepsPerByte;
  }
}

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
