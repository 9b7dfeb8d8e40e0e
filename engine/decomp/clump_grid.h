#pragma once
// Character groups by place: the page in cells of 16 x 16 pixels, each with the groups whose centre lies in it.
#include <cstdint>
#include <span>
#include <vector>

#include "engine/model/char_group.h"

namespace tevk {

constexpr int kBucketSize = 16;  // pixels

/// The surroundings of a box in which neighbours are looked for.
struct ClumpWindow {
  I2BOX pixels;
  I2BOX cells;       // that cover it, a little wider; right and bottom are the last ones
  int ref_size = 0;  // height of the box, but not below the smallest window size

  constexpr bool operator==(const ClumpWindow&) const = default;
};

/// Lengths in pixels at the page's resolution.
struct ClumpLimits {
  int tall_height;        // a higher group doesn't need neighbours to have a text line
  int map_max_height;     // a higher one doesn't enter the width map
  int max_band_span;      // a higher band is no text line
  int spread_base;        // how far low groups reach out upwards and downwards in the width map
  int min_gap_rows;       // empty rows that end a text line
  int min_line_ink;       // least peak of the row profile in a text line
  int min_band_distance;  // gaps that lie closer don't frame a text line
};

class CLUMP_BUCKETS {
 public:
  /// In a small region a text line needs less ink.
  CLUMP_BUCKETS(const I2BOX& box, int dpi, bool small_region);
  /// Takes the groups that are still filed out of use.
  ~CLUMP_BUCKETS();
  CLUMP_BUCKETS(const CLUMP_BUCKETS&) = delete;
  CLUMP_BUCKETS& operator=(const CLUMP_BUCKETS&) = delete;

  const I2BOX& box() const { return box_; }
  int dpi() const { return dpi_; }
  const ClumpLimits& limits() const { return limits_; }
  int columns() const { return columns_; }
  int rows() const { return rows_; }
  DLIST<CHAR_GROUP>& cell(int column, int row) { return cells_[row * columns_ + column]; }
  /// The cell that a point falls in; the nearest one for a point outside the box.
  I2COORD cell_of(I2COORD point) const;

  /// Files the groups that look like characters; the others stay in the list.
  void fill(DLIST<CHAR_GROUP>& clumps, uint32_t options);
  /// Files all groups, with the mean score of their surroundings.
  void refill(DLIST<CHAR_GROUP>& clumps);
  /// Takes a group out of its cell.
  void remove(CHAR_GROUP& clump);
  /// Moves all groups back to the list, but for those whose outlines became part of something else.
  void drain(DLIST<CHAR_GROUP>& clumps);
  /// The same, keeping the line estimates; whether one of them is vertical text.
  bool drain_vertical(DLIST<CHAR_GROUP>& clumps);

  /// Sums up, for each pixel row and cell column, how wide the low groups there are.
  void build_width_map();
  /// The width map over the window's columns: an entry for each pixel row of the grid, valid in the window's rows.
  std::span<const uint32_t> row_profile(const ClumpWindow& window);

  /// Mean alignment score of each cell's groups.
  void build_cell_means();
  /// Mean of that over the cells around a point; 0 where there are no groups.
  int mean_around(I2COORD point) const;

  /// Widens a box by multiples of its size; both sides get at least the smallest window size.
  ClumpWindow window(const I2BOX& box, double x_factor, double y_factor) const;

  /// Visits every group, cell by cell; a visit may take out its own group, but no other.
  template <class Visit>
  void for_each(Visit visit) {
    visit_cells({0, 0, columns_ - 1, rows_ - 1}, visit);
  }
  template <class Visit>
  void for_each_near(const ClumpWindow& window, Visit visit) {
    visit_cells(window.cells, visit);
  }

 private:
  template <class Visit>
  void visit_cells(const I2BOX& cells, Visit& visit) {
    for (int row = cells.top; row <= cells.bottom; ++row) {
      for (int column = cells.left; column <= cells.right; ++column) {
        DLIST<CHAR_GROUP>& clumps = cell(column, row);
        for (CHAR_GROUP* clump = clumps.front(); clump;) {
          CHAR_GROUP* next = clumps.next_of(clump);
          visit(*clump);
          clump = next;
        }
      }
    }
  }

  I2BOX box_;
  int dpi_;
  ClumpLimits limits_;
  int columns_;
  int rows_;
  std::vector<DLIST<CHAR_GROUP>> cells_;
  std::vector<uint8_t> width_map_;
  std::vector<int8_t> cell_means_;
  std::vector<uint32_t> row_profile_;
  I2BOX profile_cells_;  // the window that the profile was made for
};

}  // namespace tevk
