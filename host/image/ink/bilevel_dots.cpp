#include "host/image/ink/bilevel_dots.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <functional>
#include <vector>

#include "host/image/depth.h"
#include "host/image/ink/binarise.h"
#include "host/image/ink/printed_dots.h"

namespace tevk {
namespace {

/// On dots the colour changes after so many hundredths of the pixels, across and down. In print it is at most ten.
constexpr int kLeastChanges = 18;

struct Changes {
  int across = 0;
  int across_two = 0;   // from a pixel to the next but one
  int across_four = 0;  // to the fourth
  int down = 0;

  void operator+=(const Changes& other) {
    across += other.across;
    across_two += other.across_two;
    across_four += other.across_four;
    down += other.down;
  }
};

/// As `smooth_dotted_blocks` wants it.
int size_of_dots(const Changes& changes, int pixels) {
  constexpr int kFinest = 1, kUsual = 2;
  if (100 * std::min(changes.across, changes.down) < kLeastChanges * pixels) return 0;
  return 8 * changes.across_two < changes.across ? kFinest : kUsual;
}

/// That of dots as in newspapers.
constexpr int kCoarse = 3;
bool look_coarse(const Changes& changes) { return 10 * changes.across_four > 16 * changes.across; }

/// How many bits are set in either byte.
constexpr uint16_t bits_of_bytes(uint16_t word) {
  word = word - (word >> 1 & 0x5555);
  word = (word & 0x3333) + (word >> 2 & 0x3333);
  return (word + (word >> 4)) & 0x0F0F;
}
constexpr int sum_of_bytes(uint16_t word) { return (word & 0xFF) + (word >> 8); }

/// Of one row of blocks, by block: a block is a word wide, and what changes in its rows fits a byte for each half.
struct RowChanges {
  explicit RowChanges(int columns) : across(columns), across_two(columns), across_four(columns), down(columns) {}

#ifdef __x86_64__
  [[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
  void
  add(const uint8_t* row, const uint8_t* row_above) {
    const std::size_t columns = across.size();
    uint16_t *to_across = across.data(), *to_across_two = across_two.data();
    uint16_t *to_across_four = across_four.data(), *to_down = down.data();
#pragma GCC ivdep  // the sums lie apart from each other and from the image
    for (std::size_t column = 0; column < columns; ++column) {
      uint16_t pixels, above;
      std::memcpy(&pixels, row + 2 * column, 2);
      std::memcpy(&above, row_above + 2 * column, 2);
      to_down[column] += bits_of_bytes(pixels ^ above);
      pixels = static_cast<uint16_t>(pixels << 8 | pixels >> 8);
      to_across[column] += bits_of_bytes((pixels ^ pixels >> 1) & 0x7FFF);
      to_across_two[column] += bits_of_bytes((pixels ^ pixels >> 2) & 0x3FFF);
      to_across_four[column] += bits_of_bytes((pixels ^ pixels >> 4) & 0x0FFF);
    }
  }

  std::vector<uint16_t> across, across_two, across_four, down;
};

std::vector<Changes> count_changes(const CImage& ink, int columns, int rows) {
  std::vector<Changes> changes;
  changes.reserve(static_cast<std::size_t>(columns) * rows);
  for (int top = 0; top < rows * kDotBlock; top += kDotBlock) {
    RowChanges sums(columns);
    for (int y = top; y < top + kDotBlock; ++y) sums.add(ink.row(y), ink.row(std::max(y - 1, 0)));
    for (int column = 0; column < columns; ++column) {
      changes.push_back({sum_of_bytes(sums.across[column]), sum_of_bytes(sums.across_two[column]),
                         sum_of_bytes(sums.across_four[column]), sum_of_bytes(sums.down[column])});
    }
  }
  return changes;
}

/// Whether more than three fifths of the ground are black.
bool is_dark(const CellValues& dots, const CImage& ink) {
  int64_t blocks = 0, black = 0;
  for (int row = 0; row < dots.rows; ++row) {
    for (int column = 0; column < dots.columns; ++column) {
      if (dots.row(row)[column] == 0) continue;
      ++blocks;
      for (int y = row * kDotBlock; y < (row + 1) * kDotBlock; ++y) {
        black += std::popcount(ink.row(y)[2 * column]) + std::popcount(ink.row(y)[2 * column + 1]);
      }
    }
  }
  return 5 * black > 3 * blocks * kDotBlock * kDotBlock;
}

/// The size of the dots by block; the blocks around it count as well.
CellValues find_dots(const CImage& ink) {
  CellValues dots(ink.x_size() / kDotBlock, ink.y_size() / kDotBlock);
  const std::vector<Changes> changes = count_changes(ink, dots.columns, dots.rows);
  int with_dots = 0, with_coarse_ones = 0;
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
      const int size = size_of_dots(sum, pixels);
      dots.row(row)[column] = static_cast<uint8_t>(size);
      with_dots += size != 0;
      with_coarse_ones += size != 0 && look_coarse(sum);
    }
  }
  // Letters between fine dots look coarse as well, so all blocks decide. White letters on dark dots are thick: there
  // too the longer smoothing does no harm.
  constexpr double kCoarseShare = 0.6;
  if (with_coarse_ones > kCoarseShare * with_dots || is_dark(dots, ink)) {
    for (uint8_t& size : dots.values) size = size != 0 ? kCoarse : 0;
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
  const auto has_dots = [&](int row) {
    return std::any_of(dots.row(row), dots.row(row) + dots.columns, std::identity());
  };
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
  CImage rows = CImage::unwritten(ink.x_size(), end - top, 1, ink.x_resolution(), ink.y_resolution());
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
