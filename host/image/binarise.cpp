#include "host/image/binarise.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <vector>

#include "host/base/lanes.h"
#include "host/image/coloured_print.h"
#include "host/image/depth.h"
#include "host/image/measures.h"
#include "host/image/page_light.h"
#include "host/image/printed_dots.h"
#include "host/image/ragged_print.h"

namespace tevk {
namespace {

/// Ink begins so far from the paper towards the darkest ink around, in percent.
constexpr int kInkShare = 40;
/// What is less darker than the paper is a stain or the print of the other side, in percent of the paper.
constexpr int kLeastContrast = 20;
/// On a page of faint print it is less, but no less than this,
constexpr int kFaintestContrast = 7;
/// and so much of the contrast that one in five of the cells with marks has, in percent.
constexpr int kFaintShare = 25;
/// Grain of the paper reaches so far below it, in percent of its mean depth.
constexpr int kGrainMargin = 320;

/// How much darker than the paper ink has to be, in percent.
int least_contrast(const CellValues& paper, const CellValues& ink) {
  std::array<int, 101> cells{};
  int marked = 0;
  for (std::size_t i = 0; i < paper.values.size(); ++i) {
    const int contrast = 100 * (paper.values[i] - ink.values[i]) / std::max<int>(paper.values[i], 1);
    if (contrast >= kFaintestContrast) ++cells[contrast], ++marked;
  }
  int contrast = 100;
  for (int above = cells[contrast]; contrast > 0 && above * 5 < marked;) above += cells[--contrast];
  return std::clamp(contrast * kFaintShare / 100, kFaintestContrast, kLeastContrast);
}

CellValues thresholds(const CImage& grey) {
  const auto [paper, ink, grain] = measure_light(grey);
  const int least = least_contrast(paper, ink);
  CellValues result(paper.columns, paper.rows);
  for (std::size_t i = 0; i < result.values.size(); ++i) {
    const int depth = std::max({(paper.values[i] - ink.values[i]) * kInkShare, paper.values[i] * least,
                                grain.values[i] * kGrainMargin}) /
                      100;
    result.values[i] = static_cast<uint8_t>(std::max(paper.values[i] - depth, 0));
  }
  return result;
}

/// Coloured ink is darker than its brightness, as it is meant to be read.
CImage grey_of_colours(const CImage& image) {
  CImage grey(image.x_size(), image.y_size(), 8, image.x_resolution(), image.y_resolution());
  const uint8_t* rgb = image.data().data();
  for (uint8_t& to : grey.data()) {
    const int brightness = (rgb[0] * kRedWeight + rgb[1] * kGreenWeight + rgb[2] * kBlueWeight) / 256;
    const int strength = std::max({rgb[0], rgb[1], rgb[2]}) - std::min({rgb[0], rgb[1], rgb[2]});
    to = static_cast<uint8_t>(std::max(brightness - strength / 6, 0));
    rgb += 3;
  }
  darken_coloured_print(grey, image);
  return grey;
}

/// Draws straight lines between the values at the cells' centres, a pixel each. Values come in kCell-ths.
void spread(std::span<const int16_t> values, std::span<uint8_t> pixels) {
  static_assert(kCell == kLaneCount && 255 * kCell * kCell <= INT16_MAX);
  constexpr Lanes kPlaces = {0, 1, 2, 3, 4, 5, 6, 7};
  uint8_t* to = pixels.data();
  to = std::fill_n(to, kCell / 2, static_cast<uint8_t>(values.front() / kCell));
  for (std::size_t i = 1; i < values.size(); ++i, to += kCell) {
    const auto first = static_cast<int16_t>(values[i - 1] * kCell);
    const auto step = static_cast<int16_t>(values[i] - values[i - 1]);
    store_bytes(to, (first + step * kPlaces) >> 2 * std::countr_zero(unsigned{kCell}));
  }
  std::fill_n(to, kCell / 2, static_cast<uint8_t>(values.back() / kCell));
}

/// One bit for each of eight pixels that is darker than its limit, the first in the highest bit.
uint8_t darker_pixels(const uint8_t* pixels, const uint8_t* limits) {
  constexpr uint64_t kHighBits = 0x8080808080808080;
  uint64_t a, b;
  std::memcpy(&a, pixels, 8);
  std::memcpy(&b, limits, 8);
  // Bytes are subtracted side by side; their high bits are kept out and compared on their own.
  const uint64_t difference = (a | kHighBits) - (b & ~kHighBits);
  const uint64_t darker = ((~a & b) | (~(a ^ b) & ~difference)) & kHighBits;
  return static_cast<uint8_t>((darker >> 7) * 0x8040201008040201 >> 56);
}

}  // namespace

CImage grey_for_reading(const CImage& image) {
  if (image.IsPalette()) return grey_for_reading(to_colour(image));
  CImage grey = image.bits_per_pixel() == 24 ? grey_of_colours(image) : to_grey(image);
  smooth_printed_dots(grey);
  mend_ragged_print(grey);
  return grey;
}

CImage binarise(const CImage& page) {
  if (page.bits_per_pixel() == 1) return page;
  return binarise_grey(grey_for_reading(page));
}

CImage binarise_grey(const CImage& grey) {
  if (std::min(grey.x_size(), grey.y_size()) < kCell) return binarise_globally(grey);
  const CellValues map = thresholds(grey);
  CImage ink(grey.x_size(), grey.y_size(), 1, grey.x_resolution(), grey.y_resolution());
  std::vector<int16_t> between(map.columns);
  std::vector<uint8_t> limits(map.columns * kCell), pixels(map.columns * kCell);
  for (int y = 0; y < grey.y_size(); ++y) {
    const int at = std::clamp(y - kCell / 2, 0, (map.rows - 1) * kCell);
    const int part = at % kCell;
    const uint8_t* above = map.row(at / kCell);
    const uint8_t* below = map.row(std::min(at / kCell + 1, map.rows - 1));
    for (int i = 0; i < map.columns; ++i) {
      between[i] = static_cast<int16_t>(above[i] * (kCell - part) + below[i] * part);
    }
    spread(between, limits);
    // Beyond the last pixel the limits are never reached.
    std::fill(limits.begin() + grey.x_size(), limits.end(), 0);
    std::copy_n(grey.row(y), grey.x_size(), pixels.begin());
    for (int i = 0; i < map.columns; ++i) ink.row(y)[i] = darker_pixels(&pixels[i * kCell], &limits[i * kCell]);
  }
  return ink;
}

CImage binarise_globally(const CImage& image) {
  if (image.bits_per_pixel() == 1) return image;
  const CImage grey = to_grey(image);
  const std::array<uint32_t, 256> count = ImageHistogram(grey);
  int64_t all = 0, sum = 0;
  for (int i = 0; i < 256; ++i) all += count[i], sum += int64_t{count[i]} * i;
  int64_t dark = 0, dark_sum = 0;
  double widest = 0;
  int threshold = 128;
  for (int i = 0; i < 255; ++i) {
    dark += count[i];
    dark_sum += int64_t{count[i]} * i;
    if (dark == 0 || dark == all) continue;
    const double between = static_cast<double>(dark_sum) / dark - static_cast<double>(sum - dark_sum) / (all - dark);
    const double spread = between * between * dark * (all - dark);
    if (spread > widest) widest = spread, threshold = i + 1;
  }
  return ImageCutThreshold(grey, threshold);
}

}  // namespace tevk
