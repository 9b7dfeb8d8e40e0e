#include "host/image/binarise.h"

#include <algorithm>
#include <array>
#include <vector>

#include "host/image/bit_rows.h"
#include "host/image/depth.h"

namespace tevk {
namespace {

/// Side of the squares that the light on the page is measured in; about half the height of small print at 300 dpi.
constexpr int kCell = 8;
/// Ink begins so far from the paper towards the darkest ink around, in percent.
constexpr int kInkShare = 40;
/// What is less darker than the paper is a stain or the print of the other side, in percent of the paper.
constexpr int kLeastContrast = 20;
/// A cell that is darker than so much of the lightest around it is filled with ink: no paper to be seen, in percent.
constexpr int kDarkestPaper = 45;
// Distances in cells.
constexpr int kStrokeReach = 1;
constexpr int kPaperReach = 12;
constexpr int kEdgeReach = 2;
constexpr int kInkReach = 4;

/// One value for each cell of the page.
struct CellMap {
  int columns = 0;
  int rows = 0;
  std::vector<uint8_t> values;

  CellMap(int width, int height) : columns(width), rows(height), values(static_cast<std::size_t>(width) * height) {}
  uint8_t* row(int y) { return values.data() + static_cast<std::size_t>(y) * columns; }
  const uint8_t* row(int y) const { return values.data() + static_cast<std::size_t>(y) * columns; }
};

struct Light {
  CellMap paper;
  CellMap ink;
};

Light measure_light(const CImage& grey) {
  const int columns = (grey.x_size() + kCell - 1) / kCell;
  const int rows = (grey.y_size() + kCell - 1) / kCell;
  Light light{{columns, rows}, {columns, rows}};
  for (int row = 0; row < rows; ++row) {
    const int top = std::min(row * kCell, std::max(grey.y_size() - kCell, 0));
    const int bottom = std::min(top + kCell, grey.y_size());
    for (int column = 0; column < columns; ++column) {
      const int left = std::min(column * kCell, std::max(grey.x_size() - kCell, 0));
      const int width = std::min(kCell, grey.x_size() - left);
      int sum = 0, darkest = 255;
      for (int y = top; y < bottom; ++y) {
        const uint8_t* from = grey.row(y) + left;
        for (int x = 0; x < width; ++x) sum += from[x], darkest = std::min<int>(darkest, from[x]);
      }
      const int mean = sum / (width * (bottom - top));
      int lighter = 0, count = 0;
      for (int y = top; y < bottom; ++y) {
        const uint8_t* from = grey.row(y) + left;
        for (int x = 0; x < width; ++x) {
          const int above = from[x] >= mean;
          lighter += above * from[x];
          count += above;
        }
      }
      light.paper.row(row)[column] = static_cast<uint8_t>(lighter / count);
      light.ink.row(row)[column] = static_cast<uint8_t>(darkest);
    }
  }
  return light;
}

/// The best value, by `better`, of the square of cells that reaches `reach` cells to each side.
template <class Better>
CellMap best_around(const CellMap& map, int reach, Better better) {
  CellMap across(map.columns, map.rows), result(map.columns, map.rows);
  for (int y = 0; y < map.rows; ++y) {
    for (int x = 0; x < map.columns; ++x) {
      const uint8_t* row = map.row(y);
      across.row(y)[x] = *std::max_element(row + std::max(x - reach, 0), row + std::min(x + reach + 1, map.columns),
                                           [&](int a, int b) { return better(b, a); });
    }
  }
  for (int y = 0; y < map.rows; ++y) {
    std::copy_n(across.row(y), map.columns, result.row(y));
    for (int other = std::max(y - reach, 0); other < std::min(y + reach + 1, map.rows); ++other) {
      for (int x = 0; x < map.columns; ++x) {
        if (better(across.row(other)[x], result.row(y)[x])) result.row(y)[x] = across.row(other)[x];
      }
    }
  }
  return result;
}

void fill_dark_cells(CellMap& paper) {
  paper = best_around(paper, kStrokeReach, std::greater<int>());
  const CellMap lightest = best_around(paper, kPaperReach, std::greater<int>());
  for (std::size_t i = 0; i < paper.values.size(); ++i) {
    if (paper.values[i] * 100 < lightest.values[i] * kDarkestPaper) paper.values[i] = lightest.values[i];
  }
}

CellMap smoothed(const CellMap& map) {
  CellMap result(map.columns, map.rows);
  for (int y = 0; y < map.rows; ++y) {
    for (int x = 0; x < map.columns; ++x) {
      int sum = 0, count = 0;
      for (int j = std::max(y - 1, 0); j < std::min(y + 2, map.rows); ++j) {
        for (int i = std::max(x - 1, 0); i < std::min(x + 2, map.columns); ++i) sum += map.row(j)[i], ++count;
      }
      result.row(y)[x] = static_cast<uint8_t>(sum / count);
    }
  }
  return result;
}

CellMap thresholds(const CImage& grey) {
  Light light = measure_light(grey);
  fill_dark_cells(light.paper);
  const CellMap paper = smoothed(best_around(light.paper, kStrokeReach + kEdgeReach, std::less<int>()));
  const CellMap ink = smoothed(best_around(light.ink, kInkReach, std::less<int>()));
  CellMap result(paper.columns, paper.rows);
  for (std::size_t i = 0; i < result.values.size(); ++i) {
    const int depth = std::max((paper.values[i] - ink.values[i]) * kInkShare, paper.values[i] * kLeastContrast) / 100;
    result.values[i] = static_cast<uint8_t>(paper.values[i] - depth);
  }
  return result;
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
  const CImage grey = to_grey(page);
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
