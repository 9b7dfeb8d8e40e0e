#pragma once
// Character groups by place: the page in cells of 16 x 16 pixels, each with the groups whose centre lies in it.
#include <algorithm>
#include <cstdint>
#include <ranges>
#include <span>
#include <utility>
#include <vector>

#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/axis.h"

namespace tevk {

constexpr int kBucketSize = 16;  // pixels
/// Stands in `band_mark` while the text line around a group is still to be found.
constexpr int16_t kBandUnknown = -1;

/// Cells of the grid from one to another, both included.
struct CellBlock {
  int left = 0;
  int top = 0;
  int right = -1;
  int bottom = -1;

  constexpr bool operator==(const CellBlock&) const = default;
};

/// The surroundings of a box in which neighbours are looked for.
struct ClumpWindow {
  I2BOX pixels;
  CellBlock cells;   // a little more than the pixels
  int ref_size = 0;  // height of the box, but not below the smallest window size
};

/// Lengths in pixels at the page's resolution.
struct ClumpLimits {
  int tall_height;        // a higher group doesn't need neighbours to have a text line
  int map_max_height;     // one as high doesn't enter the width map
  int max_band_span;      // a higher band is no text line
  int spread_base;        // how far low groups reach out upwards and downwards in the width map
  int min_gap_rows;       // empty rows that end a text line
  int min_line_ink;       // least peak of the row profile in a text line
  int min_band_distance;  // gaps that lie closer frame a text line

  /// Broad, and not much lower than what is tall: a dash of display type, a word in one piece.
  bool is_broad(const I2BOX& box) const { return box.width() > tall_height && box.height() > tall_height / 2; }
};

/// How wide the low groups around a place are together, for each pixel row.
struct RowProfile {
  int top = 0;  // first row
  int row_count = 0;
  std::vector<int32_t> widths;  // for whole cells

  int bottom() const { return top + row_count - 1; }
  bool covers(int row) const { return static_cast<unsigned>(row - top) < static_cast<unsigned>(row_count); }
  int operator[](int row) const { return covers(row) ? widths[row - top] : 0; }
};

/// A group in its cell, with a copy of its box: neighbours are mostly told by that alone.
struct FiledClump {
  CHAR_GROUP* clump;  // null when it was taken out
  I2BOX box;          // who changes the group's changes this one too
};

class CLUMP_BUCKETS {
 public:
  /// In a small region a text line needs less ink.
  CLUMP_BUCKETS(const I2BOX& box, int dpi, bool small_region = false);
  /// Takes the groups that are still filed out of use.
  ~CLUMP_BUCKETS();
  CLUMP_BUCKETS(const CLUMP_BUCKETS&) = delete;
  CLUMP_BUCKETS& operator=(const CLUMP_BUCKETS&) = delete;

  const I2BOX& box() const { return box_; }
  int dpi() const { return dpi_; }
  const ClumpLimits& limits() const { return limits_; }
  int cell_count(Axis axis) const { return axis == Axis::horizontal ? columns_ : rows_; }

  /// Files the groups that look like characters; the others stay in the list.
  void fill(DLIST<CHAR_GROUP>& clumps, uint32_t options);
  /// Files all groups, with the mean score of their surroundings.
  void refill(DLIST<CHAR_GROUP>& clumps);
  /// Moves all groups to the list, but for those whose outlines became part of something else.
  void drain(DLIST<CHAR_GROUP>& clumps);
  /// The same, keeping the line estimates; whether one of them is vertical text.
  bool drain_vertical(DLIST<CHAR_GROUP>& clumps);

  /// Groups stand in slots, cell by cell and row by row.
  int slot_count() const { return static_cast<int>(slots_.size()); }
  const FiledClump& filed(int slot) const { return slots_[slot]; }
  /// From the first one to one past the last.
  std::pair<int, int> slots_in_row(const CellBlock& cells, int row) const {
    if (cells.left > cells.right) return {0, 0};
    return {first_slots_[cell(cells.left, row)], first_slots_[cell(cells.right, row) + 1]};
  }

  /// All groups, cell by cell. Groups may be taken out meanwhile.
  auto filed_clumps() { return slots_ | std::views::filter(is_filed); }
  auto filed_clumps() const { return slots_ | std::views::filter(is_filed); }
  auto clumps() const { return slots_ | std::views::filter(is_filed) | std::views::transform(&FiledClump::clump); }
  template <class Visit>
  void for_each_in(const CellBlock& cells, Visit visit) const {
    for (int row = cells.top; row <= cells.bottom; ++row) {
      for (const FiledClump& filed : row_of_block(slots_, cells, row)) {
        if (filed.clump) visit(filed);
      }
    }
  }
  /// Visits the groups in the window's cells, wherever in them they lie.
  template <class Visit>
  void for_each_near(const ClumpWindow& window, Visit visit) const {
    for_each_in(window.cells, visit);
  }
  /// Takes out the groups in the window's cells, or all, for which `take` answers true; they are the caller's then.
  template <class Take>
  void take_near(const ClumpWindow& window, Take take) {
    for (int row = window.cells.top; row <= window.cells.bottom; ++row) {
      take_from(row_of_block(slots_, window.cells, row), take);
    }
  }
  template <class Take>
  void take_all(Take take) {
    take_from(slots_, take);
  }

  /// The cell that a point falls in; the nearest one for a point outside the box.
  int column_of(int x) const { return std::clamp(x - box_.left, 0, last_x_) / kBucketSize; }
  int row_of(int y) const { return std::clamp(y - box_.top, 0, last_y_) / kBucketSize; }
  /// What is filed in the cell that a point falls in; places of groups that were taken out are empty.
  std::span<const FiledClump> cell_at(I2COORD point) const {
    const int at = cell(column_of(point.x), row_of(point.y));
    return std::span(slots_).subspan(first_slots_[at], first_slots_[at + 1] - first_slots_[at]);
  }
  /// Widens a box by multiples of its size; both sides get at least the smallest window size.
  ClumpWindow window(const I2BOX& box, double x_factor, double y_factor) const;

  /// Sums up, for each pixel row and cell column, how wide the low groups there are.
  void build_width_map();
  /// The width map over the window's cells.
  RowProfile row_profile(const ClumpWindow& window) const;

  /// Takes the mean alignment score of each cell's groups.
  void build_cell_means();
  /// Mean of these over the cells around a point; 0 where there are no groups.
  int mean_around(I2COORD point) const;

 private:
  static bool is_filed(const FiledClump& filed) { return filed.clump != nullptr; }
  template <class Take>
  static void take_from(std::span<FiledClump> slots, Take& take) {
    for (FiledClump& filed : slots) {
      if (filed.clump && take(*filed.clump)) filed.clump = nullptr;
    }
  }
  int cell(int column, int row) const { return row * columns_ + column; }
  std::size_t width_stride() const { return static_cast<std::size_t>(rows_) * kBucketSize; }
  /// The slots of a block's cells in one row, which stand side by side.
  template <class Slots>
  auto row_of_block(Slots& slots, const CellBlock& cells, int row) const {
    const auto [begin, end] = slots_in_row(cells, row);
    return std::span(slots).subspan(begin, end - begin);
  }
  /// Files more groups, in each cell behind those that are there.
  void file(std::span<CHAR_GROUP* const> clumps);

  I2BOX box_;
  int last_x_;  // in the box
  int last_y_;
  int dpi_;
  ClumpLimits limits_;
  int columns_;
  int rows_;
  std::vector<FiledClump> slots_;  // cell by cell, row by row
  std::vector<int> first_slots_;   // of each cell, and the end
  std::vector<uint8_t> widths_;    // column by column, from the top pixel row down
  std::vector<int8_t> cell_means_;
};

}  // namespace tevk
