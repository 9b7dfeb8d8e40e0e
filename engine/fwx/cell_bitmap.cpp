#include "engine/fwx/cell_bitmap.h"

#include <algorithm>
#include <array>
#include <functional>
#include <numeric>

namespace tevk {
namespace {

constexpr int kCoarseRows = 50;  // lower bitmaps have thinner strokes

/// Which part of a pixel must be covered with ink to make it black, in thousandths, by the percentage of ink.
using InkThresholds = std::array<int, 100>;

constexpr InkThresholds kCoarseThresholds = [] {
  InkThresholds thresholds{};
  for (int ink = 0; ink < 100; ++ink) {
    int threshold = 50 + 9 * ink;
    if (ink > 70) threshold += (1000 - 10 * ink) / 2;
    if (ink < 40) {
      threshold /= 2;
    } else if (ink < 60) {
      threshold -= 50;
    }
    thresholds[ink] = threshold;
  }
  return thresholds;
}();

constexpr InkThresholds kFineThresholds = [] {
  InkThresholds thresholds{};
  for (int ink = 0; ink < 100; ++ink) {
    thresholds[ink] = ink <= 25   ? ink + 5
                      : ink <= 50 ? 19 * ink - 450
                      : ink <= 70 ? 5 * ink + 250
                      : ink <= 90 ? 10 * ink - 100
                                  : 19 * ink - 910;
  }
  return thresholds;
}();

static_assert(kCoarseThresholds[39] == 200 && kCoarseThresholds[40] == 360 && kCoarseThresholds[71] == 834);
static_assert(kFineThresholds[26] == 44 && kFineThresholds[70] == 600 && kFineThresholds[99] == 971);

/// The covered area that makes a pixel of the scaled bitmap black; a whole one has as many units as the bitmap pixels.
int64_t ink_needed(const FWX_BITMAP& bitmap) {
  const auto size = static_cast<int64_t>(bitmap.pixels.size());
  const int64_t ink = size - std::ranges::count(bitmap.pixels, 0);
  const int64_t percent = std::min<int64_t>((100 * ink + size / 2) / size, 99);
  const int threshold = (bitmap.height < kCoarseRows ? kCoarseThresholds : kFineThresholds)[percent];
  return std::max<int64_t>((size * threshold + 500) / 1000, 1);
}

/// A border between scaled columns: the pixel in which it lies, and what of that is to its left.
struct Border {
  int pixel;
  int part;
};
std::vector<Border> column_borders(int pixels, int columns) {
  std::vector<Border> borders;
  borders.reserve(columns + 1);
  for (int column = 0; column <= columns; ++column)
    borders.push_back({column * pixels / columns, column * pixels % columns});
  return borders;
}

}  // namespace

FWX_BITMAP fwx_bitmap_of_runs(const std::vector<FWX_RUN>& runs, const I2BOX& box) {
  FWX_BITMAP bitmap(box.width(), box.height());
  for (const FWX_RUN& run : runs) {
    const int first = std::max(run.first - box.left, 0);
    const int end = std::min(run.last + 1 - box.left, bitmap.width);
    const int y = run.row - box.top;
    if (y >= 0 && y < bitmap.height && first < end) std::fill(bitmap.row(y) + first, bitmap.row(y) + end, 1);
  }
  return bitmap;
}

FWX_BITMAP fwx_bitmap_crop(const FWX_BITMAP& bitmap) {
  int top = bitmap.height, bottom = 0, left = bitmap.width, right = 0;
  for (int y = 0; y < bitmap.height; ++y) {
    const uint8_t* row = bitmap.row(y);
    for (int x = 0; x < bitmap.width; ++x) {
      if (row[x] == 0) continue;
      top = std::min(top, y);
      bottom = y + 1;
      left = std::min(left, x);
      right = std::max(right, x + 1);
    }
  }
  if (top >= bottom) return {};
  FWX_BITMAP cropped(right - left, bottom - top);
  for (int y = top; y < bottom; ++y) std::copy(bitmap.row(y) + left, bitmap.row(y) + right, cropped.row(y - top));
  return cropped;
}

FWX_BITMAP fwx_bitmap_scale(const FWX_BITMAP& bitmap, int width, int height) {
  FWX_BITMAP scaled(width, height);
  if (bitmap.empty()) return scaled;
  const int64_t needed = ink_needed(bitmap);
  // A pixel is `width` x `height` units large, a scaled one as many as the bitmap has columns and rows.
  const std::vector<Border> borders = column_borders(bitmap.width, width);
  std::vector<int> ink(bitmap.width + 1);     // of each column in a scaled row, and nothing beyond
  std::vector<int64_t> left_ink(ink.size());  // of the columns to its left
  for (int row = 0; row < height; ++row) {
    const int top = row * bitmap.height, bottom = top + bitmap.height;
    std::ranges::fill(ink, 0);
    for (int y = top / height; y * height < bottom; ++y) {
      const int part = std::min(bottom, (y + 1) * height) - std::max(top, y * height);
      const uint8_t* pixels = bitmap.row(y);
      for (int x = 0; x < bitmap.width; ++x) ink[x] += pixels[x] != 0 ? part : 0;
    }
    std::partial_sum(ink.begin(), ink.end() - 1, left_ink.begin() + 1, std::plus<int64_t>());
    uint8_t* const pixels = scaled.row(row);
    int64_t left = 0;
    for (int column = 0; column < width; ++column) {
      const Border& border = borders[column + 1];
      const int64_t right = left_ink[border.pixel] * width + int64_t{ink[border.pixel]} * border.part;
      pixels[column] = right - left >= needed;
      left = right;
    }
  }
  return scaled;
}

}  // namespace tevk
