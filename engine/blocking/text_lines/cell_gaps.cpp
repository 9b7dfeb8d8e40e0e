// The gaps around each cell of the finder: where text begins, ends or has a narrow gap.
#include <algorithm>

#include "engine/blocking/text_lines/line_finder.h"
#include "engine/blocking/text_lines/text_edges.h"
#include "engine/chop/separator_chopper.h"

namespace tevk {
namespace {

/// The marks of one side of text.
struct EdgeMarks {
  int16_t FINDER_CELL::*edge;
  int16_t FINDER_CELL::*gap;
};
constexpr EdgeMarks kLeftMarks{&FINDER_CELL::left_edge, &FINDER_CELL::left_gap};
constexpr EdgeMarks kRightMarks{&FINDER_CELL::right_edge, &FINDER_CELL::right_gap};

// Starts from a group in each cell, searches the columns to its left and right for the nearest
// text, and notes in the finder's cells where text ends or how narrow the gap is. `text` gathers
// the extents met on the way; its inner gap lies between `left_end` and `right_start`.
class GapFinder {
 public:
  explicit GapFinder(LINE_FINDER& finder)
      : finder_(finder),
        reach_(3 * finder.typical_height / kFinderCell + 1),
        widest_(finder.joined_mode ? finder.max_height : (finder.min_height + finder.typical_height) / 2),
        narrowest_(finder.joined_mode ? finder.noise_height : 0) {}

  void run() {
    for (int row = 0; row < finder_.rows; ++row) {
      for (int column = 0; column < finder_.columns; ++column) mark(column, row);
    }
  }

 private:
  void mark(int column, int row) {
    const CHAR_GROUP* seed = find_seed(finder_.groups(column, row));
    if (!seed) return;
    IntervalClusters text(seed->box.left, seed->box.right);
    extend(column, row, text);
    mark_centre(row, text);
    bool on_left = false, on_right = false;
    // Stops at the first column that holds text, so that text further off doesn't count.
    for (int k = 1; k <= reach_ && k <= column && !on_left; ++k) on_left = extend(column - k, row, text);
    if (on_left) mark_centre(row, text);
    for (int k = 1; k <= reach_ && column + k < finder_.columns && !on_right; ++k) {
      on_right = extend(column + k, row, text);
    }
    // With text on the left, the edge is where the part behind the gap begins; without, it is the
    // lowest x gathered.
    mark_edge(kLeftMarks, {column, row}, text, on_left ? text.right_start : text.low, on_left);
    mark_edge(kRightMarks, {column, row}, text, on_right ? text.left_end : text.high, on_right);
    // In joined mode the earlier calls mark nothing; this one does, once either side is known to
    // have text.
    if (on_left || on_right) mark_centre(row, text, true);
  }

  const CHAR_GROUP* find_seed(const FinderGroups& cell) const {
    const bool has_normal = !cell.normal.empty() || !cell.pieces.empty();
    for (const DLIST<CHAR_GROUP>* groups : {&cell.normal, &cell.pieces, &cell.big}) {
      // Big groups may be the seed where the cell has neither normal groups nor pieces, even if
      // those are too low themselves.
      if (has_normal && groups == &cell.big) break;
      for (const CHAR_GROUP* group : *groups) {
        if (finder_.joined_mode || group->box.height() >= finder_.min_height) return group;
      }
    }
    return nullptr;
  }

  /// Adds the groups of a column's cell and those above and below it. False when there are none.
  bool extend(int column, int row, IntervalClusters& text) const {
    bool found = false;
    const auto add = [&](const CHAR_GROUP& group) {
      merge_interval_extent(text, group.box.left, group.box.right);
      found = true;
    };
    for (int near = std::max(row - 1, 0); near <= std::min(row + 1, finder_.rows - 1); ++near) {
      const FinderGroups& cell = finder_.groups(column, near);
      for (const DLIST<CHAR_GROUP>* groups : {&cell.normal, &cell.pieces}) {
        for (const CHAR_GROUP* group : *groups) {
          // Width counts as well as height, so a flat, wide group is text here though it is too
          // low for a seed.
          if (finder_.joined_mode || std::max(group->box.width(), group->box.height()) >= finder_.min_height) {
            add(*group);
          }
        }
      }
      for (const CHAR_GROUP* group : cell.big) add(*group);
      if (!finder_.joined_mode) continue;
      for (const CHAR_GROUP* group : cell.small) add(*group);
      for (const CHAR_GROUP* group : cell.tiny) add(*group);
    }
    return found;
  }

  void mark_centre(int row, const IntervalClusters& text, bool also_joined = false) {
    const int gap = text.right_start - text.left_end;
    // Outside joined mode, with a least height of 10 and a typical one of 30, `widest_` is 20 and
    // gaps of 1 to 19 pixels are marked; one from 100 to 112 has its centre at 106.
    if ((finder_.joined_mode && !also_joined) || gap <= narrowest_ || gap >= widest_) return;
    const int centre = (text.left_end + text.right_start) / 2;
    FINDER_CELL& cell = finder_.cell(finder_.column_of(centre), row);
    // The first gap noted in a cell stays.
    if (cell.gap_centre != kNoEdge) return;
    cell.gap_centre = static_cast<int16_t>(centre);
    cell.gap_width = static_cast<int16_t>(gap);
  }

  /// `goes_on`: there is text on that side, behind the gap or without one.
  void mark_edge(const EdgeMarks& marks, I2COORD at, const IntervalClusters& text, int edge, bool goes_on) {
    const int gap = text.right_start - text.left_end;
    if (goes_on && gap <= widest_) {
      const auto mark_text = [&](int column) {
        int16_t& mark = finder_.cell(column, at.y).*marks.edge;
        // Leaves a measured edge alone, whereas a measured edge overwrites whatever the cell has.
        if (mark == kNoEdge) mark = kTextGoesOn;
      };
      mark_text(at.x);
      if (at.x > 0 && finder_.column_of(text.low) < at.x) mark_text(at.x - 1);
      if (at.x + 1 < finder_.columns && finder_.column_of(text.high) > at.x) mark_text(at.x + 1);
      return;
    }
    // The edge may lie in another column than the seed, so the mark goes to the cell it falls
    // into.
    FINDER_CELL& cell = finder_.cell(finder_.column_of(edge), at.y);
    cell.*marks.edge = static_cast<int16_t>(edge);
    // Without text on that side, the gap counts as wide as the columns searched.
    cell.*marks.gap = static_cast<int16_t>(goes_on ? gap : kFinderCell * reach_);
  }

  LINE_FINDER& finder_;
  const int reach_;  // columns searched to either side
  const int widest_;
  const int narrowest_;
};

}  // namespace

void find_cell_gaps(LINE_FINDER& finder) { GapFinder(finder).run(); }

}  // namespace tevk
