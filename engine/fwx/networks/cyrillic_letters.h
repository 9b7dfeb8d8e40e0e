#pragma once
// A small network for the Cyrillic letters И, Н and П, which differ by one thin stroke.
#include "engine/fwx/fwx_types.h"

namespace tevk {

constexpr int kGridSide = 9;
/// The share of ink in 9 x 9 parts of a cell, row by row; 512 for the darkest.
using GridDensities = std::array<int16_t, kGridSide * kGridSide>;
GridDensities fwx_grid_densities(const FWX_BITMAP& bitmap);

/// What the network's outputs stand for.
enum CyrillicLetter { kCyrillicI, kCyrillicN, kCyrillicP, kLatinU, kLatinN, kOtherLetter };
const FWX_NET& fwx_net_default();

/// Holds a reading as one of them against the network. Answers the best score.
int fwx_check_cyrillic_letters(FWX_CELL& cell, int best_score);

}  // namespace tevk
