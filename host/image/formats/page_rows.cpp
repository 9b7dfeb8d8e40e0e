/*
 * Shrinks huge pages by averaging squares of pixels while their rows arrive. A decoder asks
 * `page_reduction` for the factor, makes the smaller image, then calls `next_row` and `finish_row`
 * in turn for each row of the file.
 */
#include "host/image/formats/page_rows.h"

#include <algorithm>

namespace tevk {
namespace {

// Sums stay within 16 bits: 8 x 8 x 255 is 16,320.
constexpr int kMostReduced = 8;

/// Adds up the values of each colour over as many pixels as become one.
template <int kColours>
void add_row(const uint8_t* row, int reduction, std::vector<uint16_t>& sums) {
  for (std::size_t i = 0; i < sums.size(); i += kColours) {
    for (int k = 0; k < reduction; ++k) {
      for (int colour = 0; colour < kColours; ++colour) sums[i + colour] += *row++;
    }
  }
}

}  // namespace

int page_reduction(int width, int height, int bits_per_pixel) {
  if (bits_per_pixel == 1) return 1;
  int reduction = 1;
  // 20,000 x 12,000 pixels are too many; halved, 10,000 x 6,000 fit, so the result is 2. At 8 it
  // stops, even if the page is still too large.
  while (reduction < kMostReduced && int64_t{width / reduction} * (height / reduction) > kMostPagePixels)
    reduction *= 2;
  return reduction;
}

PageRows::PageRows(CImage& reduced, int width, int reduction) : image_(reduced), reduction_(reduction) {
  if (reduction == 1) return;
  const int colours = reduced.bits_per_pixel() / 8;
  wide_row_.resize(static_cast<std::size_t>(width) * colours);
  sums_.resize(static_cast<std::size_t>(reduced.x_size()) * colours);
}

uint8_t* PageRows::next_row() { return reduction_ == 1 ? image_.row(row_) : wide_row_.data(); }

void PageRows::finish_row() {
  const int y = row_++ / reduction_;
  // Rows left over at the bottom, too few for a square, are dropped.
  if (reduction_ == 1 || y >= image_.y_size()) return;
  if (image_.bits_per_pixel() == 24) {
    add_row<3>(wide_row_.data(), reduction_, sums_);
  } else {
    add_row<1>(wide_row_.data(), reduction_, sums_);
  }
  if (row_ % reduction_ != 0) return;
  std::ranges::transform(sums_, image_.row(y), [area = reduction_ * reduction_](int sum) { return sum / area; });
  std::ranges::fill(sums_, 0);
}

}  // namespace tevk
