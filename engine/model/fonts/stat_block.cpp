/*
 * Keeps a running mean and standard deviation without storing the samples, since the mean, the
 * square sum and the signed count are enough to work out the spread after each addition or merge.
 */
#include "engine/model/fonts/stat_block.h"

#include <algorithm>
#include <cmath>

namespace tevk {
namespace {

/// Of a block whose mean and square sum hold n values.
float spread_of(const StatBlock& block, int n) {
  if (n < 2) return 0;
  const double mean = block.mean;
  // The mean was rounded to float, so for equal samples the difference can fall just below 0, and
  // the root would be NaN.
  return static_cast<float>(std::sqrt(std::max(0.0, (block.square_sum - n * mean * mean) / (n - 1))));
}

}  // namespace

void stat_block_add(StatBlock& block, double value, bool estimate) {
  if (estimate && block.count > 0) return;
  // The first sample drops the estimates: after 4 and 6 (count -2, mean 5), a sample of 10 leaves
  // count 1 and mean 10.
  if (!estimate && block.count < 0) block = {};
  const int n = std::abs(block.count) + 1;
  block.mean = static_cast<float>(((n - 1) * static_cast<double>(block.mean) + value) / n);
  block.square_sum += value * value;
  block.count = estimate ? -n : n;
  block.spread = spread_of(block, n);
}

void stat_block_merge(StatBlock& block, const StatBlock& other) {
  if (!other.is_measured()) return;
  if (!block.is_measured()) {
    block = other;
    return;
  }
  const int n = block.count + other.count;
  block.mean = static_cast<float>(
      (block.count * static_cast<double>(block.mean) + other.count * static_cast<double>(other.mean)) / n);
  block.square_sum += other.square_sum;
  block.count = n;
  block.spread = spread_of(block, n);
}

}  // namespace tevk
