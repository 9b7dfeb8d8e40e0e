/*
 * Finds the centre of a histogram in three ways, each as an index into counts that must not be
 * empty.
 */
#include "engine/fcon/groups/count_centre.h"

#include <cstdint>
#include <numeric>

namespace tevk {

int hist_mean_index(std::span<const int> counts) {
  int64_t sum = 0;
  int64_t moment = 0;
  for (std::size_t i = 0; i < counts.size(); ++i) {
    sum += counts[i];
    moment += static_cast<int64_t>(counts[i]) * static_cast<int64_t>(i);
  }
  // Half the sum rounds to the nearest index: {1, 1} gives (1 + 1) / 2 = 1.
  return sum == 0 ? 0 : static_cast<int>((moment + sum / 2) / sum);
}

int hist_balance_index(std::span<const int> counts) {
  std::size_t i = 0;
  std::size_t j = counts.size() - 1;
  int left = counts.front();
  int right = counts.back();
  // The side with less so far takes the next count, until both meet.
  while (i < j) {
    while (i < j && left <= right) left += counts[++i];
    while (i < j && left > right) right += counts[--j];
  }
  return static_cast<int>(i);
}

int histogram_median_index(std::span<const int> counts) {
  // Half the total, rounded up: {1, 2, 1} needs 2, reached at index 1.
  int missing = (std::accumulate(counts.begin(), counts.end(), 0) + 1) / 2;
  int i = 0;
  while ((missing -= counts[i]) > 0) ++i;
  return i;
}

}  // namespace tevk
