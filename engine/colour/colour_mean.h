/*
 * Keeps weighted sums of the channels and divides only on asking, so adding in portions loses
 * nothing to rounding.
 */
#pragma once
#include <cstdint>

#include "engine/colour/colour_distance.h"

namespace tevk {

/// The mean of colours that count differently; black for none.
class ColourMean {
 public:
  void add(RGB8 colour, int64_t count) {
    red_ += count * colour.red;
    green_ += count * colour.green;
    blue_ += count * colour.blue;
    count_ += count;
  }
  int64_t count() const { return count_; }

  /// Without fractions.
  RGB8 truncated() const { return mean(0); }
  // Half the count rounds to the nearest: a sum of 3 over 2 pixels gives 2, where truncation gives
  // 1.
  RGB8 rounded() const { return mean(count_ / 2); }

 private:
  RGB8 mean(int64_t extra) const {
    const auto channel = [&](int64_t sum) { return static_cast<uint8_t>(count_ > 0 ? (sum + extra) / count_ : 0); };
    return {channel(red_), channel(green_), channel(blue_)};
  }

  int64_t red_ = 0, green_ = 0, blue_ = 0, count_ = 0;
};

}  // namespace tevk
