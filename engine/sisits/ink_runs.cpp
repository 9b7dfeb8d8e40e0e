/*
 * Counts the runs of ink in each row and sums them up as shares, mean places and a short
 * signature. Counting within a window first bridges small gaps and evens out single odd rows, then
 * hands the counts to bin_distribution; glyph_row_crossings_to hands over the raw counts instead.
 * The signature is read from the finished profile.
 */
#include <algorithm>
#include <bit>

#include "engine/sisits/shape_measures.h"

namespace tevk {
namespace {

/// The leftmost pixel is the highest bit.
int count_runs(uint64_t pixels) { return std::popcount(pixels & ~(pixels >> 1)); }
// Only gaps of one pixel close: 101 becomes 111, 1001 stays.
uint64_t bridge_gaps(uint64_t pixels) { return pixels | ((pixels << 1) & (pixels >> 1)); }

/// Gives a row that differs from both its neighbours the runs of one of them.
void smooth_runs(Numbers<kMaxGlyphRows>& runs, int count) {
  // Rows outside count as empty. `above` is the value already smoothed, so a change carries on
  // downwards: 1, 3, 2 becomes 1, 1, 2, and a lone row of ink between empty ones becomes 0.
  int above = 0;
  for (int row = 0; row < count; ++row) {
    const int here = runs[row];
    const int below = row + 1 < count ? runs[row + 1] : 0;
    if (here != above && here != below) {
      if (above != 0 && below != 0) {
        runs.set(row, std::min(above, below));
      } else if (above == 0 && here > below) {
        runs.set(row, below);
      } else if (below == 0 && here > above) {
        runs.set(row, above);
      }
    }
    above = runs[row];
  }
}

}  // namespace

CROSSING_PROFILE bin_distribution(NumberSpan values, int from, int count, int bins) {
  CROSSING_PROFILE found;
  found.count = std::max(count, 0);
  std::array<int, 5> rows{};
  std::array<int, 5> sums{};
  for (int i = 0; i < count; ++i) {
    const int place = from + i;
    const int value = place >= 0 && place < static_cast<int>(values.size()) ? values[place] : 0;
    found.values.set(i, value);
    // Higher counts share the last bin, while `values` keeps them as they are. `bins` may be at
    // most 5, the size of the arrays.
    const int bin = std::clamp(value, 0, bins - 1);
    ++rows[bin];
    sums[bin] += i;
  }
  for (int bin = 0; bin < bins; ++bin) {
    if (rows[bin] == 0) continue;
    found.bin_share.set(bin, percent_of(rows[bin], count));
    // The mean row is rounded: rows 2, 3 and 5 give (1 + 10) / 3 = 3.
    found.bin_mean.set(bin, percent_of((rows[bin] / 2 + sums[bin]) / rows[bin], count));
  }
  return found;
}

CROSSING_PROFILE row_crossings_in_window(const SISITS_GLYPH& glyph, const GlyphWindow& window) {
  const int row0 = std::max(window.row0, 0);
  const int col0 = std::max(window.col0, 0);
  const int rows = std::min(window.row1, glyph.height - 1) - row0 + 1;
  const int cols = std::min(window.col1, glyph.width - 1) - col0 + 1;
  if (rows <= 0) return {};
  // Eight columns from column 4 on give eight high bits moved right by four. A window without
  // columns is kept apart, as its shift would reach 64; its rows count as empty.
  const uint64_t inside = cols <= 0 ? 0 : ~uint64_t{0} << (kMaxGlyphRows - cols) >> col0;
  Numbers<kMaxGlyphRows> runs;
  for (int row = 0; row < rows; ++row) runs.set(row, count_runs(bridge_gaps(glyph.row_pixels(row0 + row) & inside)));
  smooth_runs(runs, rows);
  return bin_distribution(runs, 0, rows);
}

void glyph_row_crossings(SISITS_GLYPH& glyph) {
  glyph.row_crossings = row_crossings_in_window(glyph, {0, 0, glyph.height - 1, glyph.width - 1});
}

CROSSING_PROFILE glyph_row_crossings_to(const SISITS_GLYPH& glyph) {
  Numbers<kMaxGlyphRows> runs;
  for (int row = 0; row < glyph.height; ++row) runs.set(row, count_runs(glyph.row_pixels(row)));
  return bin_distribution(runs, 0, glyph.height);
}

int direction_signature(const CROSSING_PROFILE& crossings, int min_run) {
  constexpr int kMostTaken = 5;
  int signature = 0;
  int taken = 0;
  int last = 0;
  int held = 0;
  for (int row = 0; row < crossings.count; ++row) {
    const int runs = crossings.values[row];
    held = row > 0 && runs == crossings.values[row - 1] ? held + 1 : 1;
    // A stretch of equal rows is taken once, when it reaches `min_run` + 1 rows; shorter ones are
    // passed over.
    if (min_run != 0 && held != min_run + 1) continue;
    if (++taken > kMostTaken) return -1;
    const int digit = runs == 0 ? 7 : runs;
    // Digits are octal and repeats are left out: with `min_run` 2, the rows 1, 1, 1, 2, 2, 2 give
    // 1 * 8 + 2 = 10.
    if (taken == 1 || digit != last) signature = signature * 8 + digit;
    last = digit;
  }
  return signature;
}

}  // namespace tevk
