#pragma once
// Pages too large to be kept whole: they are reduced while their rows come in.
#include <cstdint>
#include <vector>

#include "host/image/image.h"

namespace tevk {

constexpr int64_t kMostPagePixels = 100'000'000;  // a sheet of 16 by 24 inches at 600 dpi has fewer

/// Squares of so many pixels a side become one, so that a page takes no more memory than the largest that are scanned.
/// 1, 2, 4 or 8. Pages of 1 bit a pixel stay as they are.
int page_reduction(int width, int height, int bits_per_pixel);

/// Takes the rows of a page of 8 or 24 bits a pixel, or of any page that isn't reduced, from top to bottom.
class PageRows {
 public:
  PageRows(CImage& reduced, int width, int reduction);

  /// Where the next row is to be written, followed by `finish_row`.
  uint8_t* next_row();
  void finish_row();

 private:
  CImage& image_;
  int reduction_;
  int row_ = 0;
  std::vector<uint8_t> wide_row_;
  std::vector<uint16_t> sums_;  // by the reduced row's bytes
};

}  // namespace tevk
