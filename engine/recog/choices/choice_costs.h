#pragma once
// How likely a reading is right, on one scale for all classifiers: 81920 times the logarithm to the base 10 of its
// probability. 0 is sure, -24660 is even odds.
#include <algorithm>
#include <cstdint>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/choice.h"

namespace tevk {

constexpr int kNoCost = CHAR_RESULT::kNotScored;

/// As scored choices keep it.
constexpr int16_t stored_cost(int cost) { return static_cast<int16_t>(std::clamp(cost / 10, -32768, 32767)); }

/// By what its classifier, or the combination of all, says of it.
int choice_cost(const CHOICE& choice);
/// The same with what the result's neighbours say of the result; 0 for a space.
int choice_word_cost(const CHOICE& choice, const CHAR_RESULT& result);

constexpr int kCostBands = 6;
/// From 0 on, doubling from -2500: for keys of the model's trees.
int cost_band(int cost, int bands = kCostBands);

}  // namespace tevk
