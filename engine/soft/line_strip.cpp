#include "engine/soft/line_strip.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace tevk {
namespace {

constexpr int kXHeight = 8, kRowsAboveBase = 14;
constexpr double kLeastXHeight = 3;  // pixels
/// Columns are narrower than rows are high: some print is set very narrow.
constexpr double kColumnWidth = 0.8;

/// Between the middles of two pixels; beyond the edge as at the edge.
struct PixelPlace {
  PixelPlace(double place, int size) {
    place = std::clamp(place - 0.5, 0.0, size - 1.001);
    first = static_cast<int>(place);
    behind = static_cast<float>(place - first);
  }

  int first;
  float behind;
};

/// The middles of two halves of a stretch: large print isn't to be told by single pixels.
std::array<PixelPlace, 2> halves(double middle, double length, int size) {
  return {PixelPlace(middle - length / 4, size), PixelPlace(middle + length / 4, size)};
}

/// What such a share of the values doesn't reach.
float quantile(std::vector<float>& values, double share) {
  const auto at = values.begin() + static_cast<std::ptrdiff_t>(share * static_cast<double>(values.size() - 1));
  std::ranges::nth_element(values, at);
  return *at;
}

std::vector<uint8_t> ink_of(const std::vector<float>& light) {
  constexpr double kDarkerThanPaper = 0.9, kDarkerThanInk = 0.02;  // shares of the strip
  constexpr float kLeastDepth = 10;                                // of light
  std::vector<float> sorted = light;
  const float paper = quantile(sorted, kDarkerThanPaper);
  const float depth = std::max(paper - quantile(sorted, kDarkerThanInk), kLeastDepth);
  std::vector<uint8_t> ink(light.size());
  std::ranges::transform(light, ink.begin(), [=](float value) {
    const float level = LineStrip::kPaper + 0.5F + (paper - value) * ((LineStrip::kInk - LineStrip::kPaper) / depth);
    return static_cast<uint8_t>(std::clamp<float>(level, 0, LineStrip::kDarkest));
  });
  return ink;
}

}  // namespace

LineStrip::LineStrip(const CImage& grey, const StripPlace& place)
    : left_(place.left),
      row_(std::max(place.base - place.mean, kLeastXHeight) / kXHeight),
      column_(row_ * kColumnWidth),
      size_(std::max(1, static_cast<int>(std::ceil((place.right - place.left) / column_)))) {
  std::vector<std::array<PixelPlace, 2>> columns;
  for (int column = 0; column < size_ + kWindow; ++column)
    columns.push_back(halves(this->place(column - kWindow / 2), row_, grey.x_size()));
  const int left = columns.front()[0].first, width = columns.back()[1].first + 2 - left;
  std::vector<float> line(width), light(columns.size() * kRows);
  for (int row = 0; row < kRows; ++row) {
    std::ranges::fill(line, 0.0F);
    for (const PixelPlace y : halves(place.base + (row - kRowsAboveBase + 0.5) * row_, row_, grey.y_size())) {
      const uint8_t *const upper = grey.row(y.first) + left, *const lower = grey.row(y.first + 1) + left;
      for (int x = 0; x < width; ++x) line[x] += (1 - y.behind) * upper[x] + y.behind * lower[x];
    }
    const auto light_at = [&](const PixelPlace& x) {
      const float* const pixels = &line[x.first - left];
      return (1 - x.behind) * pixels[0] + x.behind * pixels[1];
    };
    for (std::size_t i = 0; i < columns.size(); ++i)
      light[i * kRows + row] = (light_at(columns[i][0]) + light_at(columns[i][1])) / 4;
  }
  ink_ = ink_of(light);
}

}  // namespace tevk
