#pragma once
#include <span>

namespace tevk {

// Where the centre of counts lies: their mean index, or the one that has as many of them on either side.
int hist_mean_index(std::span<const int> counts);
int hist_balance_index(std::span<const int> counts);
/// Where half of them are reached from below; there must be some.
int histogram_median_index(std::span<const int> counts);

}  // namespace tevk
