#include "host/image/bilevel_dots.h"

#include <algorithm>
#include <bit>
#include <vector>

#include "host/image/binarise.h"
#include "host/image/bit_rows.h"
#include "host/image/depth.h"
#include "host/image/printed_dots.h"

namespace tevk {
namespace {

/// On dots the colour changes after so many hundredths of the pixels, across and down. In print it is at most ten.
constexpr int kLeastChanges = 18;

struct Changes {
  int across = 0;
  int across_two = 0;  // from a pixel to the next but one
  int down = 0;

  void operator+=(const Changes& other) {
    across += other.across;
    across_two += other.across_two;
    down += other.down;
  }
};

/// As `smooth_dotted_blocks` wants it.
int size_of_dots(const Changes& changes, int pixels) {
  constexpr int kFinest = 1, kUsual = 2;
  if (100 * std::min(changes.across, changes.down) < kLeastChanges * pixels) return 0;
  return 8 * changes.across_two < changes.across ? kFinest : kUsual;
}

/// The pixels of a block's row; the first one is the highest bit.
unsigned block_row(const CImage& ink, int y, int column) {
  const uint8_t* bytes = ink.row(y) + static_cast<std::ptrdiff_t>(column) * (kDotBlock / 8);
  return bytes[0] << 8 | bytes[1];
}

#ifdef __x86_64__
[[gnu::target_clones("popcnt", "default")]]
#endif
std::vector<Changes>
count_changes(const CImage& ink, int columns, int rows) {
  constexpr unsigned kWithNext = 0x7FFF, kWithNextButOne = 0x3FFF;
  std::vector<Changes> changes(static_cast<std::size_t>(columns) * rows);
  for (int y = 0; y < rows * kDotBlock; ++y) {
    Changes* to = &changes[static_cast<std::size_t>(y / kDotBlock) * columns];
    const uint8_t* above = ink.row(std::max(y - 1, 0));
    for (int column = 0; column < columns; ++column) {
      // Most of a page is paper, which is passed in whole words.
      if (column % 2 == 0 && (row_word(ink.row(y), column / 2) | row_word(above, column / 2)) == 0) {
        ++column;
        continue;
      }
      const unsigned pixels = block_row(ink, y, column);
      to[column].across += std::popcount((pixels ^ pixels >> 1) & kWithNext);
      to[column].across_two += std::popcount((pixels ^ pixels >> 2) & kWithNextButOne);
      to[column].down += std::popcount(pixels ^ block_row(ink, std::max(y - 1, 0), column));
    }
  }
  return changes;
}

/// The size of the dots by block; the blocks around it count as well.
CellValues find_dots(const CImage& ink) {
  CellValues dots(ink.x_size() / kDotBlock, ink.y_size() / kDotBlock);
  const std::vector<Changes> changes = count_changes(ink, dots.columns, dots.rows);
  for (int row = 0; row < dots.rows; ++row) {
    for (int column = 0; column < dots.columns; ++column) {
      Changes sum;
      int pixels = 0;
      for (int j = std::max(row - 1, 0); j < std::min(row + 2, dots.rows); ++j) {
        for (int i = std::max(column - 1, 0); i < std::min(column + 2, dots.columns); ++i) {
          sum += changes[static_cast<std::size_t>(j) * dots.columns + i];
          pixels += kDotBlock * kDotBlock;
        }
      }
      dots.row(row)[column] = static_cast<uint8_t>(size_of_dots(sum, pixels));
    }
  }
  return dots;
}

}  // namespace

void remove_printed_dots(CImage& ink) {
  if (std::min(ink.x_size(), ink.y_size()) < 3 * kDotBlock) return;
  CellValues dots = find_dots(ink);
  if (std::ranges::max(dots.values) == 0) return;
  dots = with_letters_on_dots(dots);
  CImage grey = to_grey(ink);
  smooth_dotted_blocks(grey, dots);
  const CImage smooth = binarise_blocks(grey, dots);
  for (int y = 0; y < dots.rows * kDotBlock; ++y) {
    const uint8_t* has_dots = dots.row(y / kDotBlock);
    for (int column = 0; column < dots.columns; ++column) {
      if (has_dots[column]) std::copy_n(smooth.row(y) + 2 * column, 2, ink.row(y) + 2 * column);
    }
  }
}

}  // namespace tevk
