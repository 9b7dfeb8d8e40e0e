#pragma once
// The groups of an area in cells of 16 x 16 pixels, with what is marked in each cell: the base of every search for text
// lines that allows for skew.
#include <cstdint>
#include <deque>
#include <vector>

#include "engine/blocking/text_lines/skew_lines.h"
#include "engine/model/groups/char_group.h"
#include "host/base/geometry.h"
#include "host/base/list.h"
#include "host/base/parameter.h"

namespace tevk {

class MANWIN;
class POLY_REGN;

constexpr int kFinderCell = 16;  // pixels

/// 0: parts of characters aren't joined; 2: normal groups are measured by their boxes; 3: all are.
inline INT_THRESHOLD line_finder_mode{1};

// In place of an edge's x.
constexpr int16_t kNoEdge = -1;
constexpr int16_t kTextGoesOn = -2;

/// The groups whose boxes have their centre in one cell; owned.
struct FinderGroups {
  FinderGroups() = default;
  FinderGroups(const FinderGroups&) = delete;
  ~FinderGroups();

  DLIST<CHAR_GROUP> big;
  DLIST<CHAR_GROUP> normal;
  DLIST<CHAR_GROUP> pieces;  // of wide normal ones, without outlines
  DLIST<CHAR_GROUP> small;
  DLIST<CHAR_GROUP> tiny;
  int tiny_count = 0;  // sorted in by the fill
};

struct FINDER_CELL {
  FinderGroups* groups;  // most cells have the same empty ones

  int16_t run_height = 0;       // of the horizontal run marked here
  int16_t run_y = -1;           // its middle; -1 for none
  int16_t left_edge = kNoEdge;  // where text begins after a wide gap
  int16_t left_gap = -1;
  int16_t right_edge = kNoEdge;  // where it ends before one
  int16_t right_gap = -1;
  int16_t gap_centre = -1;  // of a narrow gap
  int16_t gap_width = -1;
  int mark_spacing = 0;  // from the run's first group to the next, where both are dots
};

class LINE_FINDER {
 public:
  /// An empty box has a single cell.
  LINE_FINDER(const I2BOX& box, int resolution);
  LINE_FINDER(const LINE_FINDER&) = delete;

  // Points outside the box fall into the cells at its sides.
  int column_of(int x) const { return std::max(0, std::min(x, box.right - 1) - box.left) / kFinderCell; }
  int row_of(int y) const { return std::max(0, std::min(y, box.bottom - 1) - box.top) / kFinderCell; }
  FINDER_CELL& cell(int column, int row) { return cells[static_cast<std::size_t>(row) * columns + column]; }
  FinderGroups& groups(int column, int row) { return *cell(column, row).groups; }
  FINDER_CELL& cell_at(I2COORD point) { return cell(column_of(point.x), row_of(point.y)); }

  /// Sorts the groups into the cells by place and height. Answers their typical height, at least 1.
  int fill(DLIST<CHAR_GROUP>& groups);
  /// Finds the taller group that each small part belongs to: its band then reaches over both.
  void merge_parts();
  /// Moves all groups back to the list. Those that are left in the finder go with it.
  void output(DLIST<CHAR_GROUP>& groups);

  const I2BOX box;
  const int resolution;
  const int columns;
  const int rows;
  std::vector<FINDER_CELL> cells;

  // Heights in pixels; `fill` sets them
  int noise_height = 0;
  int min_height = 0;
  int typical_height = 0;
  int max_height = 0;

  int alnum_count = 0;       // groups recognised as letters or digits
  int split_count = 0;       // pieces
  int joined_count = 0;      // parts joined to others
  bool joined_mode = false;  // characters come in parts, as in dot-matrix print

 private:
  /// Of the cell at a point, for more to be added.
  FinderGroups& groups_at(I2COORD point);
  void set_extremes_apart(DLIST<CHAR_GROUP>& groups);
  void add_normal(CHAR_GROUP* group, FinderGroups& cell);

  std::deque<FinderGroups> groups_;  // the first ones, of all other cells, stay empty
};

/// Draws the groups by their size, what is marked in the cells, and the page's lines as far as there are any.
void draw_line_finder_cells(LINE_FINDER& finder, SKEW_LINE_SET* lines, MANWIN& window);

/// Drops groups that overlap several others, as the texture of pictures does.
void screen_overlapping_components(LINE_FINDER& finder);
/// Marks the rule lines of the regions, and of those around them, in the cells.
void mark_region_rule_lines(LINE_FINDER& finder, const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
