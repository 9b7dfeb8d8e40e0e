#include "engine/fwx/cell_bitmap.h"

#include <algorithm>
#include <array>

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

/// Adds how much of each scaled pixel is covered by [first, last), where a scaled pixel is `size` units wide.
template <class Add>
void cover(int first, int last, int size, const Add& add) {
  for (int at = first / size; at * size < last; ++at) {
    add(at, std::min(last, (at + 1) * size) - std::max(first, at * size));
  }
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
  std::vector<int> row_ink(width);
  std::vector<int64_t> ink(scaled.pixels.size());
  for (int y = 0; y < bitmap.height; ++y) {
    const uint8_t* row = bitmap.row(y);
    std::ranges::fill(row_ink, 0);
    for (int x = 0; x < bitmap.width;) {
      if (row[x] == 0) {
        ++x;
        continue;
      }
      const int start = x;
      while (x < bitmap.width && row[x] != 0) ++x;
      cover(start * width, x * width, bitmap.width, [&](int column, int part) { row_ink[column] += part; });
    }
    cover(y * height, (y + 1) * height, bitmap.height, [&](int scaled_row, int part) {
      int64_t* line = ink.data() + static_cast<std::size_t>(scaled_row) * width;
      for (int column = 0; column < width; ++column) line[column] += static_cast<int64_t>(row_ink[column]) * part;
    });
  }
  std::ranges::transform(ink, scaled.pixels.begin(), [needed](int64_t covered) { return covered >= needed; });
  return scaled;
}

}  // namespace tevk
