#pragma once
#include <cstddef>
#include <cstdint>
#include <limits>
#include <vector>

namespace tevk {

/// Counts of whole values within a range. Time goes by the highest value that was added, not by the range. Memory is
/// taken with the first one, so empty ones cost nothing.
/// Everything computed from an empty histogram is 0.
class HISTOGRAM {
 public:
  /// Where a walk over the modes starts and ends.
  static constexpr int kNoMode = -std::numeric_limits<int>::max();

  HISTOGRAM() = default;
  HISTOGRAM(int lowest, int highest) { set_min_max(lowest, highest); }

  /// Sets the range, ends included, and drops all counts. Values outside it are not counted.
  void set_min_max(int lowest, int highest);
  void clear();
  /// A negative number of times takes values out again.
  void add(int value, int times = 1) {
    if (value < lowest_ || value > highest_) return;
    const std::size_t bin = value - lowest_;
    if (bin >= counts_.size()) provide_bin(bin);
    counts_[bin] += times;
    total_ += times;
  }

  int lowest() const { return lowest_; }
  int highest() const { return highest_; }
  int count(int value) const { return value < lowest_ || value >= counts_end() ? 0 : counts_[value - lowest_]; }
  int total_count() const { return total_; }

  double mean() const;
  /// Of the whole population, not of a sample.
  double sd() const;
  double median() const { return fractile(0.5); }
  double fractile(double fraction) const { return nth_item((total_ - 1) * fraction); }
  /// The value of rank 0 to total - 1 in ascending order; between two ranks, between their values.
  double nth_item(double rank) const;

  /// The most frequent value, the lowest of several.
  int mode() const;
  /// The next peak above `previous`, or kNoMode: a bin higher than both neighbours; a flat top counts by its first bin.
  int next_mode(int previous) const;
  /// The centre of the main peak: the median of the values in the fullest window of a twentieth to either side, one
  /// bin at least. Unlike the mode it doesn't jump when a peak is spread over neighbouring bins.
  int modian() const;

  /// Of the values from `from` to `to`, ends included.
  int range_count(double from, double to) const;
  double range_mean(double from, double to) const;
  double range_sd(double from, double to) const;

 private:
  struct Bins {
    int first;
    int last;
  };
  /// One past the last value that has a bin.
  int counts_end() const { return lowest_ + static_cast<int>(counts_.size()); }
  void provide_bin(std::size_t bin);
  Bins bins_within(double from, double to) const;
  double item_within(Bins bins, int count, double rank) const;

  int lowest_ = 0;
  int highest_ = -1;
  int total_ = 0;
  std::vector<int32_t> counts_;  // from the lowest value on
};

}  // namespace tevk
