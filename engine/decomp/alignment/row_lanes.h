#pragma once
// What the scores of groups by their neighbours share: who counts as like, where it stands, and sums to either side.
#include <algorithm>
#include <array>

#include "engine/decomp/alignment/group_lanes.h"
#include "host/base/numbers.h"

namespace tevk {

constexpr double kWindowReach = 2.5;   // of the window, in sizes of the band
constexpr double kCloseHeights = 1.2;  // up to this factor apart

enum RowSide { kLeftSide, kRightSide };
using SideSums = std::array<int, 2>;

// Thresholds are told with fractions, but what they limit are whole numbers.
inline int last_below(float limit) {
  const int whole = static_cast<int>(limit);
  return whole - (whole >= limit);
}
inline int first_above(float limit) {
  const int whole = static_cast<int>(limit);
  return whole + (whole <= limit);
}

inline LaneRange places_near(int place, int distance) { return {place - distance, place + distance}; }
/// Heights that differ from one by no more than a factor.
inline LaneRange like_heights(int height, double ratio) {
  return {last_below(static_cast<float>(height / ratio)) + 1, first_above(dblmuldbl(height, ratio)) - 1};
}

inline I2BOX band_box(const CHAR_GROUP& clump) {
  return {clump.box.left, clump.band_top, clump.box.right, clump.band_bottom};
}

/// Where a neighbour stands in the row: its centre, or the end that lies in the window when the centre doesn't.
inline int place_in_row(const I2BOX& box, const I2BOX& window) {
  const int centre = box.centre().x;
  if (centre > window.right && box.left <= window.right) return box.left;
  if (centre < window.left && box.right >= window.left) return box.right;
  return centre;
}

/// The same for eight of them.
class RowPlaces {
 public:
  RowPlaces(const I2BOX& window, int centre, int widest)
      : window_(window.left, window.right),
        left_(all_lanes(window.left)),
        right_(all_lanes(window.right)),
        centre_(all_lanes(centre)),
        may_reach_over_(widest >= 2 * std::min(centre - window.left, window.right - centre)) {}

  struct Places {
    Lanes are_in;     // the window
    Lanes are_right;  // of the centre
  };
  Places of(const ClumpLanes& others) const {
    // Without such that reach from outside the window to its middle, any end in it will do.
    if (!may_reach_over_) return {(others.left <= right_) & (others.right >= left_), are_right(others)};
    const Lanes is_centre_in = window_.has(others.x);
    const Lanes end = others.x > centre_ ? others.left : others.right;
    return {is_centre_in | window_.has(end), (is_centre_in ? others.x : end) > centre_};
  }
  /// Told by their centres alone.
  Lanes are_right(const ClumpLanes& others) const { return others.x > centre_; }

 private:
  LaneRange window_;
  Lanes left_;
  Lanes right_;
  Lanes centre_;
  bool may_reach_over_;
};

/// Sums on either side of a group.
class LaneSides {
 public:
  void add(Lanes numbers, Lanes are_right) {
    both_ += numbers;
    right_ += numbers & are_right;
  }
  SideSums settle() {
    both_.settle();
    right_.settle();
    return {both_.total() - right_.total(), right_.total()};
  }

 private:
  LaneSum both_;
  LaneSum right_;
};

/// A group at the end of a row isn't blamed for what lies beyond it.
inline int joined_sides(const SideSums& sums) {
  if (sums[kLeftSide] < 0 && sums[kRightSide] >= 0) return sums[kRightSide];
  if (sums[kRightSide] < 0 && sums[kLeftSide] >= 0) return sums[kLeftSide];
  return sums[kLeftSide] + sums[kRightSide];
}

}  // namespace tevk
