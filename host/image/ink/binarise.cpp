#include "host/image/ink/binarise.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

#include "host/base/lanes.h"
#include "host/image/bands.h"
#include "host/image/depth.h"
#include "host/image/ink/coloured_print.h"
#include "host/image/ink/printed_dots.h"
#include "host/image/ink/ragged_print.h"
#include "host/image/ink/soft_print.h"
#include "host/image/means.h"
#include "host/image/measures.h"
#include "host/image/shapes/ink_parts.h"

namespace tevk {
namespace {

/// What is less darker than the paper is a stain or the print of the other side, in percent of the paper.
constexpr int kLeastContrast = 20;
/// What is darker than this share of the paper is ink, however uneven the place looks: bars of a bar code do. In
/// percent.
constexpr int kSureInk = 20;
/// Of soft print what is paler than the first is paper, whatever lies around it, and what is darker than the second
/// ink.
constexpr InkDepth kPalest{.share = 25, .grain = 540}, kSurelyInk{.share = 80, .grain = 540};

CellValues thresholds(const PageLight& light, const InkDepth& depth) {
  // How much darker than the paper ink has to be, in percent.
  const int faintest = std::clamp(light.contrast * depth.faint_share / 100, depth.faintest, kLeastContrast);
  const int least = std::max(faintest, depth.specks);
  CellValues result(light.paper.columns, light.paper.rows);
  const std::span<uint8_t> to = result.values;
  const uint8_t *const papers = light.paper.row(0), *const inks = light.ink.row(0), *const grains = light.grain.row(0);
  for (std::size_t i = 0; i < to.size(); ++i) {
    const int paper = papers[i], marks = std::max((paper - inks[i]) * depth.share, paper * least);
    const int below = std::max(marks, grains[i] * depth.grain) / 100;
    to[i] = static_cast<uint8_t>(std::max(paper - below, paper * kSureInk / 100));
  }
  return result;
}

/// Coloured ink is darker than its brightness, as it is meant to be read.
#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
void darken_colours(const uint8_t* rgb, std::span<uint8_t> grey) {
  for (uint8_t& to : grey) {
    const int brightness = (rgb[0] * kRedWeight + rgb[1] * kGreenWeight + rgb[2] * kBlueWeight) / 256;
    const int strength = std::max({rgb[0], rgb[1], rgb[2]}) - std::min({rgb[0], rgb[1], rgb[2]});
    to = static_cast<uint8_t>(std::max(brightness - strength / 6, 0));
    rgb += 3;
  }
}

CImage grey_of_colours(const CImage& image, BetweenSteps between_steps) {
  CImage grey = CImage::unwritten(image.x_size(), image.y_size(), 8, image.x_resolution(), image.y_resolution());
  darken_colours(image.data().data(), grey.data());
  between_steps();
  darken_coloured_print(grey, image);
  return grey;
}

/// The limits of the pixels on the middle line of a cell, in kCell-ths. They lie on straight lines between the centres
/// of cells; beyond its sides the map goes on as at them.
Lanes limits_along(const CellValues& map, int row, int column) {
  static_assert(kCell == kLaneCount && 255 * kCell * kCell <= INT16_MAX);
  constexpr Lanes kBefore = {4, 3, 2, 1}, kOwn = {4, 5, 6, 7, 8, 7, 6, 5}, kBehind = {0, 0, 0, 0, 0, 1, 2, 3};
  const uint8_t* const cells = map.row(std::clamp(row, 0, map.rows - 1));
  const int16_t before = cells[std::max(column - 1, 0)], behind = cells[std::min(column + 1, map.columns - 1)];
  return kBefore * before + kOwn * int16_t{cells[column]} + kBehind * behind;
}

/// The limits of the pixels in the rows of a cell, which lie on straight lines from one middle line to the next: each
/// row's differ from the last one's by the same.
class CellLimits {
 public:
  /// From so many pixels below the upper line on.
  CellLimits(Lanes above, Lanes below, int begin)
      : limits_(above * kCell + (below - above) * static_cast<int16_t>(begin)), step_(below - above) {}

  /// Those of two rows, one behind the other.
  ByteLanes next_two() {
    const auto first = std::bit_cast<ByteLanes>(limits_ >> 6);
    limits_ += step_;
    const auto second = std::bit_cast<ByteLanes>(limits_ >> 6);
    limits_ += step_;
    return __builtin_shufflevector(first, second, 0, 2, 4, 6, 8, 10, 12, 14, 16, 18, 20, 22, 24, 26, 28, 30);
  }

 private:
  Lanes limits_;  // in kCell * kCell-ths
  Lanes step_;
};

/// The pixels of a row in one of its cells, as many as there are; the others are white.
uint64_t pixels_of_cell(const uint8_t* first, int count) {
  uint64_t pixels = ~uint64_t{0};
  if (count >= kCell) {
    std::memcpy(&pixels, first, kCell);
  } else if (count > 0) {
    std::memcpy(&pixels, first, count);
  }
  return pixels;
}

/// One bit for each pixel that is darker than its limit, the first of eight in the highest bit.
std::array<uint8_t, 2> darker_pixels(ByteLanes pixels, ByteLanes limits) {
  const auto [first, second] = bits_of(static_cast<ByteLanes>(pixels >= limits));
  return {static_cast<uint8_t>(~first), static_cast<uint8_t>(~second)};
}

/// Finds the ink of the cells that are asked for.
template <class IsAsked>
CImage binarise_cells(const CImage& grey, const PageLight& light, const InkDepth& depth, IsAsked is_asked) {
  const CellValues map = thresholds(light, depth), greatest = greatest_around(map, 1);
  CImage ink(grey.x_size(), grey.y_size(), 1, grey.x_resolution(), grey.y_resolution());
  const std::ptrdiff_t line = grey.bytes_per_line(), ink_line = ink.bytes_per_line();
  const auto binarise_row = [&](int row) {
    const int top = row * kCell, rows = std::min(kCell, grey.y_size() - top);
    const uint8_t *const darkest = light.darkest.row(row), *const limits = greatest.row(row);
    for (int column = 0; column < map.columns; ++column) {
      if (darkest[column] >= limits[column] || !is_asked(column, row)) continue;
      const int left = column * kCell, width = grey.x_size() - left;
      const uint8_t* from = grey.row(top) + left;
      uint8_t* to = ink.row(top) + column;
      const auto find_ink = [&](int count, CellLimits limits) {
        for (int y = 0; y < count; y += 2, from += 2 * line, to += 2 * ink_line) {
          const int next = y + 1 < count ? 1 : 0;
          const Halves two_rows = {pixels_of_cell(from, width), pixels_of_cell(from + next * line, width)};
          const std::array bits = darker_pixels(std::bit_cast<ByteLanes>(two_rows), limits.next_two());
          to[next * ink_line] = bits[1];
          to[0] = bits[0];
        }
      };
      const Lanes own = limits_along(map, row, column);
      find_ink(std::min(rows, kCell / 2), {limits_along(map, row - 1, column), own, kCell / 2});
      find_ink(rows - kCell / 2, {own, limits_along(map, row + 1, column), 0});
    }
  };
  for_bands_of_cells(map.rows, kCell, binarise_row);
  return ink;
}

std::optional<PageLight> light_of(const CImage& grey) {
  if (std::min(grey.x_size(), grey.y_size()) < kCell) return {};
  return measure_light(grey);
}

CImage binarise_lit(const CImage& grey, const std::optional<PageLight>& light, const InkDepth& depth) {
  if (!light) return binarise_globally(grey);
  return binarise_cells(grey, *light, depth, [](int, int) { return true; });
}

CImage binarise_lit_softly(const CImage& grey, const std::optional<PageLight>& light) {
  if (!light) return binarise_globally(grey);
  CImage ink = binarise_lit(grey, light, kPalest);
  const CImage sure = binarise_lit(grey, light, kSurelyInk);
  const int width = grey.x_size();
  const auto sharpen_row = [&](int y, MeansAround& around) {
    const uint8_t *const own = grey.row(y), *const means = around.next_row(), *const surely = sure.row(y);
    uint8_t* const to = ink.row(y);
    for (int column = 0, left = 0; left < width; column += 2, left += 2 * kCell) {
      if ((to[column] | to[column + 1]) == 0) continue;
      const auto two_cells = [left, width](const uint8_t* row) {
        return std::bit_cast<ByteLanes>(
            Halves{pixels_of_cell(row + left, width - left), pixels_of_cell(row + left + kCell, width - left - kCell)});
      };
      const std::array darker = darker_pixels(two_cells(own), two_cells(means));
      for (int i = 0; i < 2; ++i) to[column + i] &= surely[column + i] | darker[i];
    }
  };
  for_bands(grey.y_size(), [&](int first, int end) {
    MeansAround around(grey, first);
    for (int y = first; y < end; ++y) sharpen_row(y, around);
  });
  return ink;
}

}  // namespace

CImage grey_of_small_print(const CImage& image, BetweenSteps between_steps) {
  if (image.IsPalette()) return grey_of_small_print(to_colour(image), between_steps);
  CImage grey = image.bits_per_pixel() == 24 ? grey_of_colours(image, between_steps) : to_grey(image);
  between_steps();
  smooth_printed_dots(grey);
  return grey;
}

CImage grey_for_reading(const CImage& image, BetweenSteps between_steps) {
  CImage grey = grey_of_small_print(image, between_steps);
  between_steps();
  mend_ragged_print(grey);
  return grey;
}

CImage binarise(const CImage& page) {
  if (page.bits_per_pixel() == 1) return page;
  return binarise_grey(grey_for_reading(page));
}

CImage binarise_grey(const CImage& grey, const InkDepth& depth) { return binarise_lit(grey, light_of(grey), depth); }
CImage binarise_soft(const CImage& grey) { return binarise_lit_softly(grey, light_of(grey)); }

LitImage::LitImage(CImage grey) {
  std::optional<PageLight> light = light_of(grey);
  measured_ = std::make_shared<Measured>(std::move(grey), std::move(light));
}
CImage LitImage::ink(const InkDepth& depth) const {
  const auto& [grey, light] = *measured_;
  if (specks_ == 0) return binarise_lit(grey, light, depth);
  // Thin strokes are no deeper than specks, but hang together with others that are. The paler the ink is meant to be,
  // the more of them it keeps.
  constexpr int kDeepShare = 60;
  InkDepth thin = depth, deep = depth;
  thin.specks = specks_ * depth.share / kDeepShare;
  deep.specks = specks_;
  return parts_with_marks(binarise_lit(grey, light, thin), binarise_lit(grey, light, deep));
}
const CImage& LitImage::usual_ink() const {
  if (!usual_ink_) usual_ink_ = ink(kUsualPrint);
  return *usual_ink_;
}
CImage LitImage::soft_ink() const {
  CImage soft = binarise_lit_softly(grey(), measured_->light);
  return specks_ == 0 ? soft : parts_with_marks(std::move(soft), usual_ink());
}
double LitImage::edge() const {
  if (!edge_) edge_ = edge_width(grey());
  return *edge_;
}
std::optional<LitImage> LitImage::without_specks() const {
  const int depth = measured_->light ? depth_of_specks(*measured_->light) : 0;
  if (depth == 0) return {};
  LitImage smooth = *this;
  smooth.specks_ = depth;
  smooth.usual_ink_.reset();
  return smooth;
}

CImage binarise_blocks(const CImage& grey, const CellValues& blocks) {
  constexpr int kCells = kDotBlock / kCell;
  return binarise_cells(grey, measure_light(grey), kUsualPrint, [&](int column, int row) {
    return column / kCells < blocks.columns && row / kCells < blocks.rows && blocks.row(row / kCells)[column / kCells];
  });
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
