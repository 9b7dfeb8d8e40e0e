#include "engine/blocking/pitch/periodicity.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "host/base/histogram.h"

namespace tevk {
namespace {

/// The valley between the peaks at two neighbouring multiples of a pitch, as it hangs below the line between them.
/// `shares` tells how much of the way from one to the other lies behind each place.
class Valley {
 public:
  Valley(const HISTOGRAM& distances, std::span<const double> shares, int from, int from_count, int to_count)
      : distances_(distances), shares_(shares), from_(from), from_count_(from_count), to_count_(to_count) {
    const int to = from + static_cast<int>(shares.size());
    for (int x = from + 1; x < to; ++x) {
      if (sag(x) <= depth_) continue;
      depth_ = sag(x);
      deepest_ = x;
    }
    if (depth_ <= 0) return;
    int left = from + 1, right = to - 1;
    while (left < deepest_ && distances.count(left) == from_count) ++left;
    while (right > deepest_ && distances.count(right) == to_count) --right;
    descend(left, 1);
    descend(right, -1);
  }

  double area() const { return area_; }
  /// A smooth valley has none.
  double roughness() const {
    const double rises = std::sqrt(rises_ / (static_cast<int>(shares_.size()) - 1));
    return depth_ > 0 ? rises / depth_ : rises;
  }

 private:
  double sag(int x) const { return from_count_ + shares_[x - from_] * (to_count_ - from_count_) - distances_.count(x); }
  /// Goes down to the deepest place and notes where the slope rises on the way.
  void descend(int x, int step) {
    double deepest = 0, rise = 0;
    const auto end_rise = [&] { rises_ += rise * rise, rise = 0; };
    for (; x != deepest_; x += step) {
      const double here = sag(x);
      area_ += here;
      if (here >= deepest) {
        deepest = here;
        end_rise();
      } else {
        rise = std::max(rise, deepest - here);
      }
    }
    end_rise();
  }

  const HISTOGRAM& distances_;
  const std::span<const double> shares_;
  int from_;
  int from_count_;
  int to_count_;
  int deepest_ = 0;
  double depth_ = 0;
  double area_ = 0;
  double rises_ = 0;
};

}  // namespace

Periodicity periodicity_of(int pitch, const HISTOGRAM& distances) {
  Periodicity result{distances.count(pitch)};
  if (pitch < 2) return result;
  std::vector<double> shares(pitch);
  for (int i = 0; i < pitch; ++i) shares[i] = static_cast<double>(i) / pitch;
  int before = result.count;
  for (int k = 2; k < kPitchNeighbours; ++k) {
    const int count = std::min(distances.count(k * pitch), before + pitch);
    const Valley valley(distances, shares, (k - 1) * pitch, before, count);
    result.count += count + static_cast<int>(valley.area()) / (pitch - 1);
    result.score += valley.roughness();
    before = count;
  }
  return result;
}

}  // namespace tevk
