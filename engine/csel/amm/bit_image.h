#pragma once
// Packed images that lie on each other at their middles, and what two of them differ in.
#include <cstdint>
#include <vector>

#include "host/base/geometry.h"
#include "host/image/image.h"

namespace tevk {

/// A 1-bit image around an anchor pixel: the one just left of and above its middle. In images of characters a set bit
/// is paper, in the masks of prototypes it is a pixel that all samples agree on.
class BIT_IMAGE {
 public:
  BIT_IMAGE() = default;
  /// No bit is set.
  BIT_IMAGE(int width, int height);

  bool is_empty() const { return words_.empty(); }
  int width() const { return width_; }
  int height() const { return height_; }
  /// Words to each side of the middle one. Word columns are numbered from there.
  int reach() const { return reach_; }
  int word_count() const { return static_cast<int>(words_.size()); }
  int pixel_count() const { return 32 * word_count(); }

  /// The words of a column from the top down, the leftmost pixel in the highest bit.
  uint32_t* column(int i) { return words_.data() + static_cast<std::ptrdiff_t>(i + reach_) * height_; }
  const uint32_t* column(int i) const { return words_.data() + static_cast<std::ptrdiff_t>(i + reach_) * height_; }

 private:
  int width_ = 0;
  int height_ = 0;
  int reach_ = 0;
  std::vector<uint32_t> words_;
};

/// A character's image; the anchor may lie above or below it.
BIT_IMAGE bitimg_from_pixels(const PIXELS& image, I2COORD anchor);
/// How many bits are set.
int bitimg_count(const BIT_IMAGE& image);

// Masks, and samples that lie `shift` rows higher on them. The masks grow as far as the sample reaches.
void bitimg_merge_ink(BIT_IMAGE& ink_mask, int shift, const BIT_IMAGE& sample);
void bitimg_merge_paper(BIT_IMAGE& paper_mask, int shift, const BIT_IMAGE& sample);

// Costs: a pixel each for thin differences, many times that for those that are several pixels high and wide. They
// answer what is left of a budget; once it is below 0 they may stop.
/// Ink of the mask that the sample lacks.
int bitimg_missing_ink(const BIT_IMAGE& ink_mask, int shift, const BIT_IMAGE& sample, int budget);
/// Ink of the sample where the mask has paper.
int bitimg_extra_ink(const BIT_IMAGE& paper_mask, int shift, const BIT_IMAGE& sample, int budget);
/// Ink that only one of two samples has.
int bitimg_difference(const BIT_IMAGE& first, int shift, const BIT_IMAGE& second, int budget);

/// At most what missing and extra ink of a sample cost together, and told much faster.
int bitimg_least_cost(const BIT_IMAGE& ink_mask, const BIT_IMAGE& paper_mask, int shift, const BIT_IMAGE& sample);

}  // namespace tevk
