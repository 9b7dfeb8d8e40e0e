/*
 * Computes statistics from bins that start at the lowest value and reach only to the highest one
 * added. Ranges of values become bin indices in bins_within, which the sums, means and deviations
 * then walk. Medians and ranks go through item_within, which counts up the bins until it has
 * passed the rank.
 */
#include "host/base/histogram.h"

#include <algorithm>
#include <cmath>

namespace tevk {

void HISTOGRAM::set_min_max(int lowest, int highest) {
  lowest_ = lowest;
  highest_ = highest;
  clear();
}

void HISTOGRAM::clear() {
  counts_.clear();
  total_ = 0;
}

double HISTOGRAM::mean() const { return range_mean(lowest_, highest_); }

double HISTOGRAM::sd() const { return range_sd(lowest_, highest_); }

double HISTOGRAM::nth_item(double rank) const { return item_within(bins_within(lowest_, highest_), total_, rank); }

int HISTOGRAM::mode() const {
  // Also keeps the search from yielding the end of an empty vector.
  if (total_ <= 0) return 0;
  return lowest_ + static_cast<int>(std::ranges::max_element(counts_) - counts_.begin());
}

// Values outside the bins count as 0, so the first and last bin can be peaks too. Counts of 1, 3,
// 3, 2 from value 0 on give 1, then kNoMode.
int HISTOGRAM::next_mode(int previous) const {
  for (int value = std::max(previous, lowest_ - 1) + 1; value < counts_end(); ++value) {
    const int height = count(value);
    if (height <= count(value - 1)) continue;
    int after = value + 1;
    while (after < counts_end() && count(after) == height) ++after;
    if (count(after) < height) return value;
    // The flat stretch led upwards; the loop's increment goes on at the higher bin behind it.
    value = after - 1;
  }
  return kNoMode;
}

// The window around 100 is 95 to 105, around 10 it is 9 to 11. Equally full windows are decided by
// the higher count at their centre.
int HISTOGRAM::modian() const {
  const auto reach = [](int value) { return std::max(1.0, std::abs(value) * 0.05); };
  int centre = 0;
  int most = 0;
  for (int value = lowest_; value < counts_end(); ++value) {
    if (count(value) <= 0) continue;
    const int inside = range_count(value - reach(value), value + reach(value));
    if (inside > most || (inside == most && count(value) > count(centre))) {
      most = inside;
      centre = value;
    }
  }
  return static_cast<int>(
      item_within(bins_within(centre - reach(centre), centre + reach(centre)), most, (most - 1) / 2));
}

int HISTOGRAM::range_count(double from, double to) const {
  const Bins bins = bins_within(from, to);
  int sum = 0;
  for (int i = bins.first; i <= bins.last; ++i) sum += counts_[i];
  return sum;
}

double HISTOGRAM::range_mean(double from, double to) const {
  const Bins bins = bins_within(from, to);
  double count = 0, sum = 0;
  for (int i = bins.first; i <= bins.last; ++i) {
    count += counts_[i];
    sum += static_cast<double>(counts_[i]) * (lowest_ + i);
  }
  return count > 0 ? sum / count : 0.0;
}

double HISTOGRAM::range_sd(double from, double to) const {
  const Bins bins = bins_within(from, to);
  const double centre = range_mean(from, to);
  double count = 0, squares = 0;
  for (int i = bins.first; i <= bins.last; ++i) {
    const double distance = lowest_ + i - centre;
    count += counts_[i];
    squares += counts_[i] * distance * distance;
  }
  return count > 0 ? std::sqrt(std::max(0.0, squares / count)) : 0.0;
}

void HISTOGRAM::provide_bin(std::size_t bin) {
  // Reserving the whole range once keeps later growth from moving the bins.
  if (counts_.empty()) counts_.reserve(static_cast<std::size_t>(highest_) - lowest_ + 1);
  counts_.resize(bin + 1);
}

/// The places in counts_ of a range of values; first > last when there are none.
HISTOGRAM::Bins HISTOGRAM::bins_within(double from, double to) const {
  // Rounds inwards, so 4.5 to 7.2 covers 5 to 7, and limits to existing bins before the conversion
  // to int.
  const double first = std::max(std::ceil(from), static_cast<double>(lowest_));
  const double last = std::min(std::floor(to), counts_end() - 1.0);
  if (!(first <= last)) return {0, -1};
  return {static_cast<int>(first - lowest_), static_cast<int>(last - lowest_)};
}

// `count` must be the sum of the given bins. With values 10, 10, 14, rank 1.5 lies halfway between
// ranks 1 and 2 and gives 12.
double HISTOGRAM::item_within(Bins bins, int count, double rank) const {
  if (count <= 0) return 0.0;
  rank = std::clamp(rank, 0.0, count - 1.0);
  const double whole = std::floor(rank);
  int passed = 0;
  int lower = 0;
  bool has_lower = false;
  for (int i = bins.first; i <= bins.last; ++i) {
    passed += counts_[i];
    if (!has_lower && passed > whole) {
      lower = lowest_ + i;
      has_lower = true;
      if (rank == whole) return lower;
    }
    if (passed > whole + 1) return lower + (rank - whole) * (lowest_ + i - lower);
  }
  return lower;
}

}  // namespace tevk
