/*
 * Makes the small colour layers of a page from its image and a mask. The paper layer averages,
 * cell by cell, the pixels outside the mask; the ink layer weighs the pixels inside it by how far
 * they are from the paper behind them, so it needs a finished background. Both mark the cells they
 * could measure in a one-bit image and leave the others to a final fill from their neighbours. A
 * third way only scales the page and does the same fill.
 */
#include "engine/colour/layers/create_layer.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/colour/layers/layer_fill.h"
#include "host/base/task.h"
#include "host/image/bit_rows.h"
#include "host/image/scale.h"

namespace tevk {
namespace {

/// Where the pixels of one axis begin when it has another length; on a shorter one, where their middles are.
std::vector<int> scaled_places(int from, int to) {
  // There is one place more than pixels, and the last equals the new length, so places i and i + 1
  // bound pixel i. From 3 to 6 gives 0, 2, 4, 6; from 4 to 2 gives 0, 0, 1, 1, 2. The product is
  // taken in 64 bits so that long sides don't overflow.
  std::vector<int> places(from + 1);
  const int middle = to < from;
  for (int i = 0; i <= from; ++i) places[i] = static_cast<int>((int64_t{2} * i + middle) * to / (2 * from));
  return places;
}

/// How the pixels of one axis fall into cells.
struct Cells {
  // Ten pixels in four cells have the borders 0, 2, 5, 7, 10, so cells hold two or three pixels
  // and none is left out. With more cells than pixels some borders coincide, and those cells are
  // empty.
  Cells(int pixels, int cells) : borders(scaled_places(cells, pixels)), of_pixel(pixels) {
    for (int i = 0; i < cells; ++i) std::fill(&of_pixel[0] + borders[i], &of_pixel[0] + borders[i + 1], i);
  }
  std::vector<int> borders;
  std::vector<int> of_pixel;
};

/// The mask in the size of an image; a pixel is set where any of its part is.
class FittedMask {
 public:
  // A mask that already has the image's size is used as it is, by reference, so it has to outlive
  // this object.
  FittedMask(const CImage& mask, const CImage& image) : mask_(mask) {
    if (mask.x_size() != image.x_size() || mask.y_size() != image.y_size()) fit_to(image);
  }
  const uint8_t* row(int y) const { return (fitted_ ? *fitted_ : mask_).row(y); }

 private:
  void fit_to(const CImage& image) {
    fitted_.emplace(image.x_size(), image.y_size(), 1);
    const std::vector<int> columns = scaled_places(mask_.x_size(), image.x_size());
    const std::vector<int> rows = scaled_places(mask_.y_size(), image.y_size());
    for (int y = 0; y < mask_.y_size(); ++y) {
      uint8_t* const to = fitted_->row(rows[y]);
      for_ink(mask_.row(y), mask_.bytes_per_line() / 4, [&](int x) {
        int column = columns[x];
        // Sets at least one pixel even where both places are the same, as happens when the mask
        // shrinks; otherwise thin strokes would vanish.
        do {
          to[column / 8] |= static_cast<uint8_t>(0x80 >> column % 8);
        } while (++column < columns[x + 1]);
      });
      // Repeats the row where the mask is stretched. Where it shrinks, this loop doesn't run, and
      // several mask rows gather in the same target row.
      for (int next = rows[y] + 1; next < rows[y + 1]; ++next) {
        std::copy_n(to, fitted_->bytes_per_line(), fitted_->row(next));
      }
    }
  }

  const CImage& mask_;
  std::optional<CImage> fitted_;
};

/// The paper that shows outside of a mask, a mean for each cell.
template <int kChannels>
class PaperCells {
 public:
  PaperCells(const CImage& colours, const FittedMask& mask, I2COORD size)
      : colours_(colours), mask_(mask), columns_(colours.x_size(), size.x), rows_(colours.y_size(), size.y) {}

  /// Fills a row of the layer, and marks the cells that show any paper.
  void fill_row(int row, uint8_t* layer, uint8_t* known) const {
    const int width = colours_.x_size(), top = rows_.borders[row], bottom = rows_.borders[row + 1];
    // Sums whole rows first and then takes off the covered pixels, so the mask is only looked at
    // where it has ink. The unsigned sums can't drop below zero, as each value taken off was added
    // just before.
    std::vector<uint32_t> sums(width * kChannels), counts(width, bottom - top);  // of columns
    for (int y = top; y < bottom; ++y) {
      const uint8_t* const pixels = colours_.row(y);
      for (std::size_t i = 0; i < sums.size(); ++i) sums[i] += pixels[i];
      for_ink(mask_.row(y), bytes_per_image_row(width, 1) / 4, [&](int x) {
        for (int c = 0; c < kChannels; ++c) sums[x * kChannels + c] -= pixels[x * kChannels + c];
        --counts[x];
      });
    }
    for (int cell = 0; cell + 1 < std::ssize(columns_.borders); ++cell, layer += kChannels) {
      uint32_t count = 0;
      std::array<uint32_t, kChannels> sum{};
      for (int x = columns_.borders[cell]; x < columns_.borders[cell + 1]; ++x) {
        count += counts[x];
        for (int c = 0; c < kChannels; ++c) sum[c] += sums[x * kChannels + c];
      }
      // A cell that is covered throughout stays unmarked, and the later fill gives it a colour.
      if (count == 0) continue;
      known[cell / 8] |= static_cast<uint8_t>(0x80 >> cell % 8);
      // Adding half the count rounds to the nearest: 100 and 101 sum to 201, and 202 / 2 gives
      // 101.
      for (int c = 0; c < kChannels; ++c) layer[c] = static_cast<uint8_t>((sum[c] + count / 2) / count);
    }
  }

 private:
  const CImage& colours_;
  const FittedMask& mask_;
  Cells columns_, rows_;
};

template <int kChannels>
void fill_paper(const CImage& colours, const FittedMask& mask, CImage& layer, CImage& known) {
  const PaperCells<kChannels> cells(colours, mask, {layer.x_size(), layer.y_size()});
  // Each task writes only its own row of both images, so the tasks share no bytes.
  run_parallel(layer.y_size(), [&](int row) { cells.fill_row(row, layer.row(row), known.row(row)); });
}

/// What is known of the ink on one side of the paper's brightness.
struct InkSum {
  std::array<double, 3> colour{};
  double weight = 0;
  double distance = 0;

  // The weight is the sixth power of the distance to the paper, so the core of a stroke outweighs
  // its blurred edge. On grey paper of 200, a core of 20 and an edge of 110 are 180 and 90 away
  // and weigh 64 to 1, which gives a mean of about 21.
  void add(const uint8_t* pixel, int channels, double distance_square) {
    // Ink of the paper's own colour counts where there is no other.
    const double share = distance_square * distance_square * distance_square + 1e-6;
    for (int c = 0; c < channels; ++c) colour[c] += share * pixel[c];
    weight += share;
    // Kept unweighted, to compare the lighter side with the darker one by amount of ink as well as
    // by contrast.
    distance += std::sqrt(distance_square);
  }
  void add(const InkSum& other) {
    for (std::size_t c = 0; c < colour.size(); ++c) colour[c] += other.colour[c];
    weight += other.weight;
    distance += other.distance;
  }
};
struct CellInk {
  InkSum lighter;
  InkSum darker;

  // The exact comparison holds because each pixel adds at least the small constant to a weight.
  bool is_empty() const { return lighter.weight + darker.weight == 0; }
};

/// The ink of a layer's cells, row by row.
struct InkCells {
  explicit InkCells(I2COORD layer_size) : size(layer_size), cells(std::size_t{1} * size.x * size.y) {}

  CellInk& at(int x, int y) { return cells[static_cast<std::size_t>(y) * size.x + x]; }
  const CellInk& at(int x, int y) const { return cells[static_cast<std::size_t>(y) * size.x + x]; }
  /// What a cell and those beside it have most of. Printed dots would otherwise mix with light letters between them.
  InkSum ink_around(int x, int y) const {
    CellInk around;
    for (int near_y = std::max(y - 1, 0); near_y <= std::min(y + 1, size.y - 1); ++near_y) {
      for (int near_x = std::max(x - 1, 0); near_x <= std::min(x + 1, size.x - 1); ++near_x) {
        around.lighter.add(at(near_x, near_y).lighter);
        around.darker.add(at(near_x, near_y).darker);
      }
    }
    // The side returned has ink whenever the middle cell has any: lighter ink always has a
    // distance above zero, so an empty darker side can't win against it. The caller divides by the
    // weight and relies on this.
    return around.lighter.distance > around.darker.distance ? around.lighter : around.darker;
  }

  I2COORD size;
  std::vector<CellInk> cells;
};

/// The pixels that the mask shows, by how they differ from the paper behind them.
InkCells collect_ink(const CImage& colours, const FittedMask& mask, const CImage& background, I2COORD size) {
  const int channels = colours.bits_per_pixel() / 8;
  const Cells columns(colours.x_size(), size.x), rows(colours.y_size(), size.y);
  // The background may have another size than the new layer, so its pixels are found through cells
  // of their own. It must have as many channels as the colours.
  const Cells paper_columns(colours.x_size(), background.x_size()), paper_rows(colours.y_size(), background.y_size());
  const int words = bytes_per_image_row(colours.x_size(), 1) / 4;
  InkCells cells(size);
  // The tasks go by rows of the layer, not of the image, so a cell is only added to by one task.
  run_parallel(size.y, [&](int row) {
    for (int y = rows.borders[row]; y < rows.borders[row + 1]; ++y) {
      const uint8_t* const pixels = colours.row(y);
      const uint8_t* const papers = background.row(paper_rows.of_pixel[y]);
      for_ink(mask.row(y), words, [&](int x) {
        const uint8_t* const ink = pixels + x * channels;
        const uint8_t* const paper = papers + paper_columns.of_pixel[x] * channels;
        int difference = 0, distance_square = 0;
        for (int c = 0; c < channels; ++c) {
          difference += ink[c] - paper[c];
          distance_square += (ink[c] - paper[c]) * (ink[c] - paper[c]);
        }
        // The sum over the channels picks the side, and a sum of zero counts as darker. Ink of
        // 220, 190, 190 on paper of 200 throughout has the sum 0 but a squared distance of 600.
        CellInk& cell = cells.at(columns.of_pixel[x], row);
        (difference > 0 ? cell.lighter : cell.darker).add(ink, channels, distance_square);
      });
    }
  });
  return cells;
}

/// Gives the cells that the boxes of objects reach into, and one more around them, the objects' colours.
void paint_objects(std::span<const ColourObject> objects, const CImage& selector, CImage& layer, CImage& known) {
  const double scale = static_cast<double>(layer.x_size()) / selector.x_size();
  const auto scaled = [scale](int place) { return static_cast<int>(place * scale); };
  const int channels = layer.bits_per_pixel() / 8;
  // Where the areas of two objects overlap, the later one keeps its colour.
  for (const ColourObject& object : objects) {
    if (!object.has_colour) continue;
    const I2BOX& box = object.outline->box;
    const tagRECT area =
        layer.clip({scaled(box.left) - 1, scaled(box.top) - 1, scaled(box.right) + 1, scaled(box.bottom + 1) + 1});
    const std::array<uint8_t, 3> colour{object.colour.red, object.colour.green, object.colour.blue};
    for (int y = area.top; y < area.bottom; ++y) {
      for (int x = area.left; x < area.right; ++x) std::copy_n(&colour[0], channels, layer.row(y) + x * channels);
    }
    // Marks the cells as known, so that the fill leaves them alone and spreads the object's colour
    // from them.
    known.SetRect(area);
  }
}

// The resolution shrinks with the size, so the layer covers the same area as the mask: 2480 pixels
// at 300 dpi become 620 at 75.
CImage empty_layer(const CImage& colours, const CImage& mask, I2COORD size) {
  const auto scaled = [](int resolution, int to, int from) {
    return static_cast<int>(std::lround(double(resolution) * to / from));
  };
  return CImage(size.x, size.y, colours.bits_per_pixel(), scaled(mask.x_resolution(), size.x, mask.x_size()),
                scaled(mask.y_resolution(), size.y, mask.y_size()));
}

}  // namespace

CImage create_background(const CImage& colours, const CImage& covered, I2COORD size) {
  CImage layer = empty_layer(colours, covered, size);
  CImage known(size.x, size.y, 1);
  (colours.bits_per_pixel() == 24 ? fill_paper<3> : fill_paper<1>)(colours, FittedMask(covered, colours), layer, known);
  fill_unknown_pixels(layer, known);
  return layer;
}

CImage create_foreground(const CImage& colours, const CImage& selector, const CImage& background, I2COORD size,
                         std::span<const ColourObject> plain) {
  const int channels = colours.bits_per_pixel() / 8;
  const InkCells cells = collect_ink(colours, FittedMask(selector, colours), background, size);
  CImage layer = empty_layer(colours, selector, size);
  CImage known(size.x, size.y, 1);
  for (int y = 0; y < size.y; ++y) {
    for (int x = 0; x < size.x; ++x) {
      // Only cells with ink of their own are measured. The neighbours help to choose and mix the
      // colour, but don't bring ink into an empty cell.
      if (cells.at(x, y).is_empty()) continue;
      const InkSum ink = cells.ink_around(x, y);
      known.row(y)[x / 8] |= static_cast<uint8_t>(0x80 >> x % 8);
      for (int c = 0; c < channels; ++c) {
        layer.row(y)[x * channels + c] = static_cast<uint8_t>(ink.colour[c] / ink.weight + 0.5);
      }
    }
  }
  // Has to come after the measured colours, which it replaces, and before the fill, which then
  // carries on the plain ones.
  paint_objects(plain, selector, layer, known);
  fill_unknown_pixels(layer, known);
  return layer;
}

CImage create_plain_layer(const CImage& colours, const CImage& shown, I2COORD size) {
  CImage layer = GetImageArea(colours, {}, size, StretchMode::area_mean);
  // The scaled mask tells which pixels of the layer are seen; the fill overwrites the others,
  // though they already have a colour.
  CImage known = GetImageArea(shown, {}, size);
  fill_unknown_pixels(layer, known);
  return layer;
}

}  // namespace tevk
