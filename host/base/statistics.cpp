/*
 * Gathers samples for a mean with spread, a fitted line and a trimmed mean. The first two keep
 * only running sums, so a negative weight takes a value back; the last keeps its values to sort
 * them.
 */
#include "host/base/statistics.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace tevk {

void STAT_1D::add(double value, double weight) {
  count_ += weight;
  if (count_ == 0) {
    *this = {};
    return;
  }
  const double distance = value - mean_;
  mean_ += distance * weight / count_;
  // One factor uses the old mean, the other the new: after 2, adding 4 moves the mean to 3 and
  // adds 2 * 1.
  squares_ += weight * distance * (value - mean_);
}

double STAT_1D::sd() const { return count_ > 1 ? std::sqrt(std::max(0.0, squares_ / (count_ - 1))) : 0.0; }

void LINLSQ::add(double x, double y, double weight) {
  n_ += weight;
  x_ += weight * x;
  y_ += weight * y;
  xx_ += weight * x * x;
  xy_ += weight * x * y;
  yy_ += weight * y * y;
}

bool LINLSQ::has_slope() const {
  constexpr double kRoundingError = 1e-14;
  // Relative to the sums, since rounding seldom leaves exactly 0 for equal x.
  return n_ > 1 && n_ * xx_ - x_ * x_ > kRoundingError * n_ * xx_;
}

double LINLSQ::m() const { return has_slope() ? (n_ * xy_ - x_ * y_) / (n_ * xx_ - x_ * x_) : 0.0; }

double LINLSQ::c(double m) const { return n_ > 0 ? (y_ - m * x_) / n_ : 0.0; }

double LINLSQ::rms(double m, double c) const {
  if (n_ <= 1) return 0.0;
  const double squares = yy_ + m * m * xx_ + n_ * c * c - 2 * (m * xy_ + c * y_ - m * c * x_);
  return std::sqrt(std::max(0.0, squares / n_));
}

double CMean::Get(int percent, int at_least) const {
  if (values_.empty()) return 0.0;
  std::vector<double> sorted = values_;
  std::ranges::sort(sorted);
  const int count = static_cast<int>(sorted.size());
  // Ten values at 25 percent lose two at either end; the cap leaves at least one or two.
  const int dropped = std::min(std::max(count * percent / 100, at_least), (count - 1) / 2);
  return std::accumulate(sorted.begin() + dropped, sorted.end() - dropped, 0.0) / (count - 2 * dropped);
}

}  // namespace tevk
