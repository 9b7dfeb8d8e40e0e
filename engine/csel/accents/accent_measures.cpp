/*
 * Reduces the mark above a letter to a coarse grid of ink counts and derives from it the figures
 * that the accent tests compare. measure_accent fixes the order: the grid first, then the outer
 * and middle columns, then the capacity of a cell, since the later measures are built on these.
 * The shape alone comes from the row counts of the zone instead of the grid.
 */
#include "engine/csel/accents/accent_measures.h"

#include <algorithm>
#include <cstdlib>

namespace tevk {
namespace {

struct Bands {
  int size = 1;
  int remainder = 0;  // pixels that equal bands leave over, or lack when below 0
};

// The size is chosen so that 3 at most are over or lacking, which keeps the remainder within the
// shift table. Height 9 gives bands of 2 with 1 over; height 10 gives bands of 3 with 2 lacking.
Bands row_bands(int height) {
  const int quarter = (height - 1) / 4;
  const int size = std::max(1, quarter + (3 * (quarter + 1) < height));
  return {size, height - kAccentGridRows * size};
}

Bands column_bands(int width) {
  // Here the remainder stays between -4 and 4: width 7 gives bands of 2 with 3 lacking, width 14
  // bands of 2 with 4 over.
  const int size = width > 6 ? std::max(2, width / 5) : 1;
  return {size, width - kAccentGridColumns * size};
}

/// Where each band begins. Bit k of `shifts[n]` moves what follows band k by one pixel when n are over or lacking.
template <std::size_t N>
std::array<int, N> band_starts(int start, Bands bands, const std::array<uint8_t, N>& shifts) {
  std::array<int, N> starts;
  const int step = bands.remainder < 0 ? -1 : 1;
  for (std::size_t k = 0; k < N; ++k) {
    starts[k] = start;
    // Lacking pixels make bands overlap and surplus ones are skipped. Height 10 has size 3,
    // remainder -2 and shifts 0b0101, so bands start at 0, 2, 5 and 7 and share rows 2 and 7.
    // Height 9 starts at 0, 2, 5 and 7 with size 2, and row 4 goes uncounted.
    start += bands.size + (shifts[std::abs(bands.remainder)] >> k & 1) * step;
  }
  return starts;
}

AccentGrid count_grid(const CSEL_GLYPH& glyph, const AccentZone& zone, Bands rows, Bands columns) {
  const auto tops = band_starts<kAccentGridRows>(0, rows, {0, 0b0010, 0b0101, 0b1111});
  const auto lefts = band_starts<kAccentGridColumns>(zone.left, columns, {0, 0b00010, 0b01001, 0b01101, 0b11111});
  AccentGrid grid{};
  for (int r = 0; r < kAccentGridRows; ++r)
    for (int y = tops[r]; y < std::min(tops[r] + rows.size, zone.glyph_height); ++y)
      for (int k = 0; k < kAccentGridColumns; ++k)
        grid[r][k] += count_row_ink(glyph, y, lefts[k], std::min(lefts[k] + columns.size, zone.glyph_width));
  return grid;
}

int greatest_of_column(const AccentGrid& grid, int column) {
  int greatest = 0;
  for (const auto& row : grid) greatest = std::max(greatest, row[column]);
  return greatest;
}

bool is_weak_middle(const AccentMeasures& m) {
  int top = m.grid[0][m.middle];
  if (top != 0) top += m.grid[1][m.middle];
  const int side = m.side_ink / 4;
  // The middle is weak with at most a quarter of the ink beside it, or an eighth if all its own
  // ink is in the upper half: for 32 beside it, 8 or 4.
  return m.middle_ink <= (m.middle_ink == top ? side / 2 : side);
}

int diagonal_of(const AccentMeasures& m) {
  auto pair = [&](int row, int column) { return m.grid[row][column] + m.grid[row][column + 1]; };
  const int l = m.left;
  const int r = m.right - 1;
  // Upper left and lower right count as positive, the other two corners as negative, so a grave
  // comes out above 0 and an acute below.
  return pair(0, l) + pair(1, l) + pair(2, r) + pair(3, r) - pair(0, r) - pair(1, r) - pair(2, l) - pair(3, l);
}

void measure_bottom(AccentMeasures& m) {
  auto bottom = [&](int column) { return m.grid[2][column] + m.grid[3][column]; };
  auto drop = [&](int side, int other) {
    // If only the far side has ink at the bottom, plain subtraction would give 0 and hide that
    // this side is missing. A full cell below zero is reported instead.
    const bool only_other = bottom(m.middle) == 0 && bottom(side) == 0 && bottom(other) >= 1;
    return only_other ? -m.capacity : bottom(side) - bottom(m.middle);
  };
  m.left_drop = drop(m.left, m.right);
  m.right_drop = drop(m.right, m.left);
  const auto& last = m.grid[3];
  // With too little ink in the last row the corners keep their initial values.
  if (last[m.left] + last[m.right] + last[m.middle] > m.capacity) {
    m.left_corner = last[m.left] - last[m.middle];
    m.right_corner = last[m.right] - last[m.middle];
  }
}

int contrast_of(const AccentMeasures& m, int greatest) {
  int a = 1;
  int b = 3;
  // An empty outer column shifts the mark's axis, so the pair compared moves with it: columns 2
  // and 3 for ink in 1 to 4, columns 1 and 2 for ink in 0 to 3.
  if (m.left == 1 && m.right == 4) {
    a = 2;
  } else if (m.left == 0 && m.right == 3) {
    b = 2;
  } else if (m.capacity >= 4 && m.left == 0 && greatest_of_column(m.grid, 0) == greatest &&
             greatest_of_column(m.grid, 4) == greatest) {
    a = 0;
    b = 4;
  }
  int contrast = 0;
  for (const auto& row : m.grid) contrast += std::abs(row[a] - row[b]);
  return contrast;
}

AccentShape shape_of(const AccentZone& zone) {
  // From 8 rows on the last one is ignored. Counts of 2, 2, 2, 4, 4, 4 give parting, as they stay
  // at 3 or more to the end; a final 2 instead would give one_stroke.
  const int end = zone.height >= 8 ? zone.height - 1 : zone.height;
  int y = 2;
  while (y < end && zone.row_runs[y] < 4) ++y;
  if (y >= end) return AccentShape::one_stroke;
  if (zone.row_runs[1] >= 3) return AccentShape::two_strokes;
  while (y < end && zone.row_runs[y] >= 3) ++y;
  return y < end ? AccentShape::one_stroke : AccentShape::parting;
}

}  // namespace

int grid_column_ink(const AccentGrid& grid, int column) {
  int ink = 0;
  for (const auto& row : grid) ink += row[column];
  return ink;
}

AccentMeasures measure_accent(const CSEL_GLYPH& glyph, const AccentZone& zone) {
  const Bands rows = row_bands(zone.height);
  const Bands columns = column_bands(zone.width);
  AccentMeasures m;
  m.grid = count_grid(glyph, zone, rows, columns);
  m.left = grid_column_ink(m.grid, 0) == 0 ? 1 : 0;
  m.right = grid_column_ink(m.grid, 4) == 0 ? 3 : 4;
  // This is 2, or 1 when only the right column is empty, so the columns on either side of it are
  // always inside the grid.
  m.middle = (m.left + m.right) / 2;
  int greatest = 0;
  for (int k = 0; k < kAccentGridColumns; ++k) greatest = std::max(greatest, greatest_of_column(m.grid, k));
  // The fullest cell caps the capacity, so that thin strokes, which never fill a cell, are
  // measured against what they do reach.
  m.capacity = std::min(rows.size * columns.size, greatest);
  m.middle_ink = grid_column_ink(m.grid, m.middle);
  m.side_ink = grid_column_ink(m.grid, m.middle - 1) + grid_column_ink(m.grid, m.middle + 1);
  m.weak_middle = zone.split || is_weak_middle(m);
  m.diagonal = diagonal_of(m);
  measure_bottom(m);
  m.contrast = contrast_of(m, greatest);
  m.has_top_corner = m.grid[0][m.left] + m.grid[1][m.left] + m.grid[0][m.right] + m.grid[1][m.right] != 0;
  m.shape = shape_of(zone);
  return m;
}

}  // namespace tevk
