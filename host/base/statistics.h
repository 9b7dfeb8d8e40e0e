#pragma once
#include <algorithm>
#include <cstddef>
#include <vector>

namespace tevk {

/// Mean and spread of a sample of weighted values.
class STAT_1D {
 public:
  void add(double value, double weight = 1.0);
  double count() const { return count_; }
  double mean() const { return count_ > 0 ? mean_ : 0.0; }
  /// Of a sample (divided by count - 1); 0 for fewer than two values.
  double sd() const;

 private:
  double count_ = 0;
  double mean_ = 0;
  double squares_ = 0;  // of the distances from the mean
};

/// Least-squares line through points, y = m * x + c.
class LINLSQ {
 public:
  void clear() { *this = {}; }
  void add(double x, double y, double weight = 1.0);
  /// Takes back a point that was added.
  void remove(double x, double y, double weight = 1.0) { add(x, y, -weight); }

  int count() const { return static_cast<int>(n_); }
  /// Whether the points have more than one x. Without it there is no line, and m() is 0.
  bool has_slope() const;
  double m() const;
  /// The intercept of the best line of slope m.
  double c(double m) const;
  /// Root of the mean squared vertical distance from y = m * x + c.
  double rms(double m, double c) const;

 private:
  double n_ = 0, x_ = 0, y_ = 0, xx_ = 0, xy_ = 0, yy_ = 0;
};

/// Of a sample that isn't empty, the value behind this share of the others: the middle one, unless told.
template <typename Value>
Value ranked_value(std::vector<Value> sample, double share = 0.5) {
  const auto value = sample.begin() + static_cast<std::ptrdiff_t>(share * static_cast<double>(sample.size()));
  std::ranges::nth_element(sample, value);
  return *value;
}

/// A mean that a few stray values don't move.
class CMean {
 public:
  void Add(double value) { values_.push_back(value); }
  /// Leaves out `percent` of the values, but at least `at_least` of them, at either end, as long as some remain.
  double Get(int percent, int at_least) const;

 private:
  std::vector<double> values_;
};

}  // namespace tevk
