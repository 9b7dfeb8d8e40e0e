#include "engine/soft/line_strip.h"

#include <algorithm>
#include <cmath>

namespace tevk {
namespace {

constexpr int kXHeight = 8, kRowsAboveBase = 14;
constexpr double kLeastXHeight = 3;  // pixels
/// Columns are narrower than rows are high: some print is set very narrow.
constexpr double kColumnWidth = 0.8;

/// Between the middles of pixels; beyond the edge as at the edge.
float light_at(const CImage& grey, double x, double y) {
  x = std::clamp(x - 0.5, 0.0, grey.x_size() - 1.001);
  y = std::clamp(y - 0.5, 0.0, grey.y_size() - 1.001);
  const int column = static_cast<int>(x), row = static_cast<int>(y);
  const auto right = static_cast<float>(x - column), down = static_cast<float>(y - row);
  const uint8_t *upper = grey.row(row) + column, *lower = grey.row(row + 1) + column;
  return (1 - down) * ((1 - right) * upper[0] + right * upper[1]) + down * ((1 - right) * lower[0] + right * lower[1]);
}

/// In the middle of the four quarters of a square, so that large print isn't told by single pixels.
float mean_light(const CImage& grey, double x, double y, double side) {
  const double step = side / 4;
  return (light_at(grey, x - step, y - step) + light_at(grey, x + step, y - step) + light_at(grey, x - step, y + step) +
          light_at(grey, x + step, y + step)) /
         4;
}

/// What such a share of the values doesn't reach.
float quantile(std::vector<float> values, double share) {
  const auto at = values.begin() + static_cast<std::ptrdiff_t>(share * static_cast<double>(values.size() - 1));
  std::ranges::nth_element(values, at);
  return *at;
}

/// Turns light into ink.
void measure_ink(std::vector<float>& values) {
  constexpr double kPaper = 0.9, kInk = 0.02;  // shares of the strip that are darker
  constexpr float kLeastDepth = 10;            // levels
  constexpr float kLightest = -0.3F, kDarkest = 1.3F;
  const float paper = quantile(values, kPaper);
  const float depth = std::max(paper - quantile(values, kInk), kLeastDepth);
  for (float& value : values) value = std::clamp((paper - value) / depth, kLightest, kDarkest);
}

}  // namespace

LineStrip::LineStrip(const CImage& grey, const StripPlace& place)
    : left_(place.left),
      row_(std::max(place.base - place.mean, kLeastXHeight) / kXHeight),
      column_(row_ * kColumnWidth),
      size_(std::max(1, static_cast<int>(std::ceil((place.right - place.left) / column_)))) {
  const int columns = size_ + kWindow;
  ink_.reserve(static_cast<std::size_t>(columns) * kRows);
  for (int column = 0; column < columns; ++column)
    for (int row = 0; row < kRows; ++row)
      ink_.push_back(
          mean_light(grey, this->place(column - kWindow / 2), place.base + (row - kRowsAboveBase + 0.5) * row_, row_));
  measure_ink(ink_);
}

}  // namespace tevk
