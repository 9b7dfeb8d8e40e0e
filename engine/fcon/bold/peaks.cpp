/*
 * Climbs from both ends of the counts to the first and the last peak, walks down from the first to
 * the valley, and returns it only if it is deep and rare enough.
 */
#include "engine/fcon/bold/peaks.h"

#include <algorithm>

namespace tevk {

std::optional<int> two_peak_valley(const HISTOGRAM& counts) {
  int left = counts.lowest();
  while (left < counts.highest() && counts.count(left + 1) >= counts.count(left)) ++left;
  int right = counts.highest();
  while (right > left && counts.count(right - 1) >= counts.count(right)) --right;
  if (right - left < 3) return {};
  int valley = left;
  while (valley < right && counts.count(valley + 1) <= counts.count(valley)) ++valley;
  if (valley == left || valley == right) return {};

  const int below = counts.range_count(counts.lowest() + 1, valley - 1);
  const int above = counts.range_count(valley + 1, counts.highest() - 1);
  const int at_valley = counts.count(valley);
  const int depth = std::min(counts.count(left), counts.count(right)) - at_valley;
  // With 60 below and 40 above, the valley must lie more than 10 under the lower peak and itself
  // count less than 6.
  if (depth <= (below + above) / 10 || at_valley >= std::max(below, above) / 10) return {};
  return valley;
}

}  // namespace tevk
