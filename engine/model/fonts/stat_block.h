#pragma once
#include <cstdint>

namespace tevk {

/// Running statistics of a measure that may have to be estimated until the first sample.
struct StatBlock {
  float mean = 0;
  int32_t count = 0;  // -k: the mean rests on k estimates
  float spread = 0;   // standard deviation of the samples
  double square_sum = 0;

  bool is_measured() const { return count > 0; }
};

/// Estimates only count until something is measured.
void stat_block_add(StatBlock& block, double value, bool estimate = false);
void stat_block_merge(StatBlock& block, const StatBlock& other);

}  // namespace tevk
