#include "host/image/bilevel_dots.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <functional>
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

#ifdef __x86_64__
[[gnu::target_clones("popcnt", "default")]]
#endif
std::vector<Changes>
count_changes(const CImage& ink, int columns, int rows) {
  // A word of pixels lies in two blocks.
  constexpr uint32_t kWithNext = 0x7FFF7FFF, kWithNextButOne = 0x3FFF3FFF;
  std::vector<Changes> changes(static_cast<std::size_t>(columns) * rows);
  for (int y = 0; y < rows * kDotBlock; ++y) {
    Changes* to = &changes[static_cast<std::size_t>(y / kDotBlock) * columns];
    const uint8_t *row = ink.row(y), *row_above = ink.row(std::max(y - 1, 0));
    for (int column = 0; column < columns; column += 2) {
      const uint32_t pixels = row_word(row, column / 2), above = row_word(row_above, column / 2);
      if ((pixels | above) == 0) continue;
      const uint32_t across = (pixels ^ pixels >> 1) & kWithNext;
      const uint32_t across_two = (pixels ^ pixels >> 2) & kWithNextButOne;
      const uint32_t down = pixels ^ above;
      to[column] += {std::popcount(across >> 16), std::popcount(across_two >> 16), std::popcount(down >> 16)};
      if (column + 1 == columns) break;
      to[column + 1] +=
          {std::popcount(across & 0xFFFF), std::popcount(across_two & 0xFFFF), std::popcount(down & 0xFFFF)};
    }
  }
  return changes;
}

/// The size of the dots by block; the blocks around it count as well.
CellValues find_dots(const CImage& ink) {
  CellValues dots(ink.x_size() / kDotBlock, ink.y_size() / kDotBlock);
  const std::vector<Changes> changes = count_changes(ink, dots.columns, dots.rows);
  std::vector<Changes> sums;  // of the blocks above each other, with a column more on both sides
  for (int row = 0; row < dots.rows; ++row) {
    const int first = std::max(row - 1, 0), end = std::min(row + 2, dots.rows);
    sums.assign(dots.columns + 2, {});
    for (int j = first; j < end; ++j) {
      const Changes* of_row = &changes[static_cast<std::size_t>(j) * dots.columns];
      for (int column = 0; column < dots.columns; ++column) sums[column + 1] += of_row[column];
    }
    for (int column = 0; column < dots.columns; ++column) {
      Changes sum = sums[column];
      sum += sums[column + 1];
      sum += sums[column + 2];
      const int columns = std::min(column + 2, dots.columns) - std::max(column - 1, 0);
      const int pixels = (end - first) * columns * kDotBlock * kDotBlock;
      dots.row(row)[column] = static_cast<uint8_t>(size_of_dots(sum, pixels));
    }
  }
  return dots;
}

/// Rows of blocks.
struct Strip {
  int first, end;
};

/// Those with dots, and so much around them that the light of paper and ink can be measured.
Strip strip_with(const CellValues& dots) {
  constexpr int kAround = 16;
  const auto has_dots = [&](int row) { return std::any_of(dots.row(row), dots.row(row) + dots.columns, std::identity()); };
  Strip strip{0, dots.rows};
  while (!has_dots(strip.first)) ++strip.first;
  while (!has_dots(strip.end - 1)) --strip.end;
  return {std::max(strip.first - kAround, 0), std::min(strip.end + kAround, dots.rows)};
}

CellValues rows_of(const CellValues& map, Strip strip) {
  CellValues rows(map.columns, strip.end - strip.first);
  std::copy(map.row(strip.first), map.row(strip.first) + rows.values.size(), rows.values.begin());
  return rows;
}

CImage rows_of(const CImage& ink, int top, int end) {
  CImage rows(ink.x_size(), end - top, 1, ink.x_resolution(), ink.y_resolution());
  std::copy_n(ink.row(top), rows.data().size(), rows.data().begin());
  return rows;
}

}  // namespace

void remove_printed_dots(CImage& ink) {
  if (std::min(ink.x_size(), ink.y_size()) < 3 * kDotBlock) return;
  CellValues dots = find_dots(ink);
  if (std::ranges::max(dots.values) == 0) return;
  dots = with_letters_on_dots(dots);
  const Strip strip = strip_with(dots);
  dots = rows_of(dots, strip);
  const int top = strip.first * kDotBlock;
  CImage grey = to_grey(rows_of(ink, top, std::min(strip.end * kDotBlock, ink.y_size())));
  smooth_dotted_blocks(grey, dots);
  const CImage smooth = binarise_blocks(grey, dots);
  for (int y = 0; y < dots.rows * kDotBlock; ++y) {
    const uint8_t* has_dots = dots.row(y / kDotBlock);
    for (int column = 0; column < dots.columns; ++column) {
      if (has_dots[column]) std::copy_n(smooth.row(y) + 2 * column, 2, ink.row(top + y) + 2 * column);
    }
  }
}

}  // namespace tevk
