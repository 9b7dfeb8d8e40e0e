#pragma once
// Packed images that lie on each other at their middles, and what two of them differ in.
#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

#include "host/base/geometry.h"
#include "host/image/image.h"

namespace tevk {

/// How much ink the rows about an image's middle hold. That tells at once when two images differ by much.
class InkProfile {
 public:
  void set(int row, int pixels) {
    const auto i = static_cast<unsigned>(row + kRows / 2 + kMostShift);
    if (i < counts_.size()) counts_[i] = static_cast<uint8_t>(std::min(pixels, 255));
  }

  // At most the pixels that differ when this image lies `shift` rows higher
  int difference(int shift, const InkProfile& other) const;
  /// The other image may have any ink between two profiles.
  int difference(int shift, const InkProfile& least, const InkProfile& most) const;

 private:
  static constexpr int kRows = 64, kMostShift = 8;

  std::array<uint8_t, kRows + 2 * kMostShift> counts_{};
};

/// A 1-bit image around an anchor pixel: the one just left of and above its middle. A set bit is ink; beyond the edges
/// there is none.
class BIT_IMAGE {
 public:
  /// Empty rows above and below each column: who reads some rows at once may read beyond its ends.
  static constexpr int kMargin = 4;

  BIT_IMAGE() = default;
  BIT_IMAGE(int width, int height);

  bool is_empty() const { return words_.empty(); }
  int width() const { return width_; }
  int height() const { return height_; }
  /// Words to each side of the middle one. Word columns are numbered from there.
  int reach() const { return reach_; }

  /// The words of a column from the top down, the leftmost pixel in the highest bit.
  uint32_t* column(int i) { return words_.data() + begin_of(i); }
  const uint32_t* column(int i) const { return words_.data() + begin_of(i); }

  /// To be called when words were changed; what follows is as it was then. There is no ink outside these rows.
  void measure_ink(int from, int to);
  /// In place of that, for an image that lies beside this one and has the same ink.
  void take_measures(const BIT_IMAGE& other);
  int ink_count() const { return ink_count_; }
  // The rows that hold ink
  int ink_top() const { return ink_top_; }
  int ink_bottom() const { return ink_bottom_; }
  const InkProfile& profile() const { return profile_; }

 private:
  std::ptrdiff_t begin_of(int i) const {
    return kMargin + static_cast<std::ptrdiff_t>(i + reach_) * (height_ + kMargin);
  }

  int width_ = 0;
  int height_ = 0;
  int reach_ = 0;
  int ink_count_ = 0;
  int ink_top_ = 0;
  int ink_bottom_ = 0;
  InkProfile profile_;
  std::vector<uint32_t> words_;
};

/// A character's image; the anchor may lie above or below it. `beside` is an image of it with an anchor in the same
/// row.
BIT_IMAGE bitimg_from_pixels(const PIXELS& image, I2COORD anchor, const BIT_IMAGE* beside = nullptr);

/// What a prototype's samples have in common. Both images are as large.
struct BIT_MASKS {
  BIT_IMAGE ink;    // in every sample
  BIT_IMAGE stain;  // in one or more; the rest is paper in all of them
};
/// Takes in a sample that lies `shift` rows higher. The masks grow as far as it reaches.
void bitimg_merge(BIT_MASKS& masks, int shift, const BIT_IMAGE& sample);
/// Leaves what two pairs of masks have in common.
void bitimg_merge(BIT_MASKS& masks, const BIT_MASKS& others);

/// Pixels of ink that only one of two images has.
struct MISFIT {
  int missing = 0;  // in the second image
  int extra = 0;

  int pixels() const { return missing + extra; }
};

// What a sample costs on masks: ink of theirs that it lacks, and its own where they have paper. Each pixel costs one,
// and many times that where the difference is several pixels high and wide.
/// At most the pixels, wherever the sample lies in its rows.
int bitimg_least_misfit(const BIT_MASKS& masks, int shift, const BIT_IMAGE& sample);
MISFIT bitimg_misfit(const BIT_MASKS& masks, int shift, const BIT_IMAGE& sample);
/// What is to be added to the pixels of a misfit. Above the budget it is only known to be above.
int bitimg_misfit_bulk(const BIT_MASKS& masks, int shift, const BIT_IMAGE& sample, const MISFIT& misfit, int budget);

// The same on another sample.
int bitimg_least_misfit(const BIT_IMAGE& other, int shift, const BIT_IMAGE& sample);
MISFIT bitimg_misfit(const BIT_IMAGE& other, int shift, const BIT_IMAGE& sample);
int bitimg_misfit_bulk(const BIT_IMAGE& other, int shift, const BIT_IMAGE& sample, const MISFIT& misfit, int budget);

}  // namespace tevk
