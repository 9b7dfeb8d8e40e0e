#include "host/image/binarise.h"

#include <algorithm>
#include <array>
#include <vector>

#include "host/image/bit_rows.h"
#include "host/image/depth.h"
#include "host/image/page_light.h"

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

/// How much darker than the paper ink has to be, in percent.
int least_contrast(const CellMap& paper, const CellMap& ink) {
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

CellMap thresholds(const CImage& grey) {
  const auto [paper, ink] = measure_light(grey);
  const int least = least_contrast(paper, ink);
  CellMap result(paper.columns, paper.rows);
  for (std::size_t i = 0; i < result.values.size(); ++i) {
    const int depth = std::max((paper.values[i] - ink.values[i]) * kInkShare, paper.values[i] * least) / 100;
    result.values[i] = static_cast<uint8_t>(paper.values[i] - depth);
  }
  return result;
}

/// Grey in which coloured ink is darker than its brightness, as it is meant to be read.
CImage grey_for_reading(const CImage& image) {
  if (image.bits_per_pixel() == 8 && !image.IsPalette()) return image;
  const CImage colour = to_colour(image);
  CImage grey(image.x_size(), image.y_size(), 8, image.x_resolution(), image.y_resolution());
  const uint8_t* rgb = colour.data().data();
  for (uint8_t& to : grey.data()) {
    const int brightness = (rgb[0] * kRedWeight + rgb[1] * kGreenWeight + rgb[2] * kBlueWeight) / 256;
    const int strength = std::max({rgb[0], rgb[1], rgb[2]}) - std::min({rgb[0], rgb[1], rgb[2]});
    to = static_cast<uint8_t>(std::max(brightness - strength / 6, 0));
    rgb += 3;
  }
  return grey;
}

/// Lays the values of the cells' centres along a line of pixels and draws straight lines between them.
void spread(std::span<const int> values, std::span<uint8_t> pixels) {
  const int last = static_cast<int>(values.size()) - 1;
  for (int x = 0; x < static_cast<int>(pixels.size()); ++x) {
    const int at = std::clamp(x - kCell / 2, 0, last * kCell);
    const int i = at / kCell;
    const int part = at % kCell;
    pixels[x] =
        static_cast<uint8_t>((values[i] * (kCell - part) + values[std::min(i + 1, last)] * part) / (kCell * kCell));
  }
}

}  // namespace

CImage binarise(const CImage& page) {
  if (page.bits_per_pixel() == 1 || page.is_empty()) return page;
  const CImage grey = grey_for_reading(page);
  const CellMap map = thresholds(grey);
  CImage ink(grey.x_size(), grey.y_size(), 1, grey.x_resolution(), grey.y_resolution());
  std::vector<int> between(map.columns);
  std::vector<uint8_t> limits(grey.x_size());
  for (int y = 0; y < grey.y_size(); ++y) {
    const int at = std::clamp(y - kCell / 2, 0, (map.rows - 1) * kCell);
    const int part = at % kCell;
    const uint8_t* above = map.row(at / kCell);
    const uint8_t* below = map.row(std::min(at / kCell + 1, map.rows - 1));
    for (int i = 0; i < map.columns; ++i) between[i] = above[i] * (kCell - part) + below[i] * part;
    spread(between, limits);
    const uint8_t* from = grey.row(y);
    write_row(ink.row(y), grey.x_size(), [&](int x) { return from[x] < limits[x]; });
  }
  return ink;
}

CImage binarise_globally(const CImage& image) {
  if (image.bits_per_pixel() == 1) return image;
  const CImage grey = to_grey(image);
  std::array<int64_t, 256> count{};
  for (uint8_t value : grey.data()) ++count[value];
  int64_t all = 0, sum = 0;
  for (int i = 0; i < 256; ++i) all += count[i], sum += count[i] * i;
  int64_t dark = 0, dark_sum = 0;
  double widest = 0;
  int threshold = 128;
  for (int i = 0; i < 255; ++i) {
    dark += count[i];
    dark_sum += count[i] * i;
    if (dark == 0 || dark == all) continue;
    const double between = static_cast<double>(dark_sum) / dark - static_cast<double>(sum - dark_sum) / (all - dark);
    const double spread = between * between * dark * (all - dark);
    if (spread > widest) widest = spread, threshold = i + 1;
  }
  return ImageCutThreshold(grey, threshold);
}

}  // namespace tevk
