/*
 * Decides for each region whether its characters stand in separate cells and whether they are
 * printed in dots. The cell widths come first, because CellCensus measures ink against them and
 * reads the column profiles that are built along with them. The census sums its counts over the
 * region's lines in the blocking record, and the flags are then set from the ratios between these
 * counts.
 */
#include "engine/blocking/pitch/dot_matrix.h"

#include <span>

#include "engine/blocking/block_records.h"
#include "engine/blocking/pitch/cell_widths.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kLeastGap = 2;  // columns

/// Counts the cells of a region's lines, and where their ink is broken.
class CellCensus {
 public:
  // Counting starts from 0 here, so one census has to take in all lines of a region.
  explicit CellCensus(BK_REGN& figures) : figures_(figures) {
    figures.cell_count = figures.gap_count = figures.separate_cell_count = figures.inner_break_count = 0;
  }

  void add_line(std::span<const int16_t> edges) {
    edges_ = edges;
    count_cells();
    if (edges.empty()) return;
    look_at_cell(next_ink(0));  // the margin is a gap too
    for (int x = ink_end(next_ink(0)); x < size();) {
      const int ink = next_ink(x);
      if (ink < size() && ink - x >= kLeastGap) look_at_cell(ink);
      x = ink_end(ink);
    }
  }

 private:
  int size() const { return static_cast<int>(edges_.size()); }
  // Columns below 0 are blank; those from 0 up are ink.
  int next_ink(int x) const {
    while (x < size() && edges_[x] < 0) ++x;
    return x;
  }
  int ink_end(int x) const {
    while (x < size() && edges_[x] >= 0) ++x;
    return x;
  }

  /// By the length of the ink.
  void count_cells() {
    const int both = static_cast<int>(figures_.least_cell_width + figures_.largest_cell_width);
    if (both <= 0) return;
    for (int x = next_ink(0); x < size();) {
      const int end = ink_end(x);
      // Rounds the length to whole cells of the mean width. With widths of 10 and 14, 30 columns
      // of ink give (12 + 60) / 24 = 3 cells, and 5 columns give none.
      figures_.cell_count += (both / 2 + 2 * (end - x)) / both;
      x = next_ink(end);
    }
  }

  /// The ink behind a gap is a cell of its own when the next gap comes soon enough.
  void look_at_cell(int left) {
    ++figures_.gap_count;
    int end = ink_end(left);
    // A blank of one column doesn't end the cell, so ink on both sides of it is measured as one
    // piece.
    for (int next = next_ink(end); next < size() && next - end < kLeastGap; next = next_ink(end)) end = ink_end(next);
    if (end - left >= figures_.largest_cell_width) return;
    ++figures_.separate_cell_count;
    count_breaks(left, end);
  }

  /// Edges of members inside the cell, from both sides.
  void count_breaks(int left, int end) {
    const double reach = figures_.least_cell_width;
    for (int x = left + 1; x < end - 1; ++x) {
      if (edges_[x] <= 0) continue;
      // An edge near both sides counts twice: with a least width of 10 and a cell of 12 columns,
      // an edge at column 5 adds 2, but one at column 1 adds 1.
      figures_.inner_break_count += (x - left < reach) + (end - x < reach);
    }
  }

  BK_REGN& figures_;
  std::span<const int16_t> edges_;
};

void measure_cell_breaks(const POLY_REGN& region) {
  CellCensus census(blocking_of(region));
  for (const TEXT_LINE* line : region.text_lines) census.add_line(bk_line_of(*line)->edge_profile);
}

void mark_by_cells(POLY_REGN& region) {
  constexpr int kLeastCells = 6;
  constexpr double kSeparateShare = 0.9, kBreaksOfDots = 3.5;
  const BK_REGN& figures = blocking_of(region);
  if (!figures.votes || figures.cell_count < kLeastCells) return;
  const float gaps = static_cast<float>(figures.gap_count);
  const float breaks = static_cast<float>(figures.inner_break_count);
  if (gaps > dblmuldbl(kSeparateShare, figures.cell_count) &&
      figures.separate_cell_count > dblmuldbl(kSeparateShare, figures.gap_count)) {
    region.set_flags(RegionFlag::separate_cells, true);
  }
  // Reads back the flag that may just have been set, so this test has to come after it.
  const bool is_broken =
      region.test_flags(RegionFlag::separate_cells) || breaks > dblmuldbl(kBreaksOfDots, figures.cell_count);
  if (is_broken && breaks > dblmuldbl(kBreaksOfDots, figures.gap_count) &&
      breaks > dblmuldbl(figures.gap_count, figures.spacing_spread)) {
    region.set_flags(RegionFlag::dot_matrix, true);
  }
}

}  // namespace

void detect_dot_matrix(const ISLIST<POLY_REGN>& regions, int resolution) {
  for (POLY_REGN* region : regions) {
    estimate_cell_widths(*region, resolution);
    measure_cell_breaks(*region);
    mark_by_cells(*region);
  }
}

}  // namespace tevk
