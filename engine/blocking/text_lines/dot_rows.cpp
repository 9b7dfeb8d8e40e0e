/*
 * Finds rows of dots and dashes in the cells of a LINE_FINDER and frees their groups. RunMarker
 * comes first and notes in the cells where low groups form a flat run. DotRows depends on these
 * marks: it follows them from left to right, gathers them into at most one SKEW_LINE per row of
 * cells, fits and checks these lines, and then clears the cells along those that are left. Both
 * work on the same finder, whose cells have to start with a `run_y` of -1, since another value
 * counts as a run already found.
 */
#include "engine/blocking/text_lines/dot_rows.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>

#include "engine/blocking/text_lines/line_finder.h"
#include "host/base/list_moves.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

// Width to height: a run 4 pixels high has to be at least 10 wide.
constexpr double kLeastElongation = 2.5;  // of a run
// Groups with a mean height of 4 may make a run at most 8 high; if they are scattered further up
// and down, they aren't in a row.
constexpr double kMostSpread = 2.0;       // of its groups' mean height
constexpr int kMostTiny = 5;              // in a cell; more are texture
// A point is a run in one cell, so a row has to show in about this many columns to count.
constexpr std::size_t kFewestPoints = 5;
constexpr int kEmptyColumns = 4;  // that a row may have

template <class Visit>
void for_normal(const FinderGroups& cell, const Visit& visit) {
  for (const CHAR_GROUP* group : cell.normal) visit(*group);
  for (const CHAR_GROUP* group : cell.pieces) visit(*group);
}

/// Whether text stands on a run or near it.
bool run_overlaps_cell(const FinderGroups& cell, const I2BOX& run) {
  bool overlaps = false;
  for_normal(cell, [&](const CHAR_GROUP& group) {
    // A negative overlap is a distance: text above or below a run 6 pixels high still counts when
    // it is up to 6 pixels away.
    overlaps = overlaps || (group.box.h_overlap(run) > 0 && -group.box.v_overlap(run) <= run.height());
  });
  return overlaps;
}

/// The low groups of each cell, where they make a piece of a row.
class RunMarker {
 public:
  explicit RunMarker(LINE_FINDER& finder) : finder_(finder) {}

  void mark() {
    // From the bottom up, so that the cell below is already decided when `mark_cell` compares a
    // run with its neighbour.
    for (int row = finder_.rows - 1; row >= 0; --row) {
      for (int column = finder_.columns - 1; column >= 0; --column) mark_cell(column, row);
    }
  }

 private:
  void mark_cell(int column, int row) {
    FINDER_CELL& cell = finder_.cell(column, row);
    const bool has_tiny = !cell.groups->tiny.empty();
    // Small groups are looked at where the cell has no tiny ones; the two are not mixed in a run.
    const DLIST<CHAR_GROUP>& groups = has_tiny ? cell.groups->tiny : cell.groups->small;
    if (cell.run_y != -1 || cell.groups->tiny_count > kMostTiny || groups.empty()) return;
    const CHAR_GROUP& first = *groups.front();
    const bool repeats = first.flags.has(GroupFlag::sure_row_repeat);
    I2BOX run;
    int heights = 0, narrow = 0;
    for (const CHAR_GROUP* group : groups) {
      run |= group->box;
      heights += group->box.height();
      if (group == &first) continue;
      // The first group isn't counted, so `narrow` above zero means at least two groups in the
      // cell.
      narrow += group->box.width() < 2 * group->box.height();
      // Measured from the first group, and the smallest distance is kept: with left sides at 10,
      // 22 and 34 the distances are 12 and 24, and the spacing is 12.
      const int spacing = std::abs(first.box.left - group->box.left);
      if (repeats && group->flags.has(GroupFlag::sure_row_repeat) && spacing > 0) {
        cell.mark_spacing = cell.mark_spacing > 0 ? std::min(cell.mark_spacing, spacing) : spacing;
      }
    }
    const double mean = static_cast<double>(heights) / static_cast<double>(groups.size());
    if (run.width() < kLeastElongation * run.height() || kMostSpread * mean < run.height()) return;
    // Small groups are more easily parts of letters or strokes, so they need a second group that
    // is less than twice as wide as high. A single tiny dash passes without one.
    if (!has_tiny && narrow < 1) return;
    const int above = std::max(row - 1, 0), below = std::min(row + 1, finder_.rows - 1);
    for (int near = above; near <= below; ++near) {
      if (run_overlaps_cell(finder_.groups(column, near), run)) return;
    }
    const int y = (run.top + run.bottom) / 2;
    const bool follows_above = row > above && finder_.cell(column, above).run_y != -1;
    const int neighbour = finder_.cell(column, follows_above ? above : below).run_y;
    // A row that lies on the border of two cells would be marked in both. A run within two noise
    // heights of the neighbour's is taken for the same one and marked once.
    if ((follows_above || below > row) && neighbour != -1 && std::abs(neighbour - y) <= 2 * finder_.noise_height) {
      return;
    }
    cell.run_y = static_cast<int16_t>(y);
    cell.run_height = static_cast<int16_t>(run.height());
  }

  LINE_FINDER& finder_;
};

/// What lies on a row in some cells.
struct OnRow {
  int unmarked = 0;  // groups
  int marked = 0;    // of them, those that repeat evenly
  int straddlers = 0;
};

class DotRows {
 public:
  explicit DotRows(LINE_FINDER& finder) : finder_(finder), rows_(finder.rows) {}

  void run() {
    trace();
    // All rows are checked before the first is cleared, because the checks look at groups in the
    // cells that clearing would take away.
    keep_sure_rows();
    for (const std::unique_ptr<SKEW_LINE>& row : rows_) {
      if (row) clear(*row);
    }
  }

 private:
  /// Follows the runs from the left to the right. What the rows sink or rise in common is the page's drift.
  void trace() {
    double drift = 0;
    int before = 0;  // runs in the previous column
    for (int column = 0; column < finder_.columns; ++column) {
      // The more runs the previous column had, the less a single one moves the drift. After 3 runs
      // the weight is 1/4: a line with `ref_y` 100 and a run at 96 move a drift of 0 to 1. After a
      // column without runs the weight is 1, and the run sets the drift alone.
      const double weight = 1.0 / (before + 1);
      before = 0;
      for (int row = 0; row < finder_.rows; ++row) {
        const FINDER_CELL& cell = finder_.cell(column, row);
        if (cell.run_y != -1) {
          ++before;
          // `ref_y` is kept free of drift, so a run's height is compared with the drift added, and
          // taking it off again tells where the line is to be expected.
          SKEW_LINE& line = line_at(row, cell.run_y + drift);
          const int x = finder_.box.left + kFinderCell * column;
          skew_line_add_row_point(line, {x, cell.run_y, column, cell.run_height}, cell.mark_spacing);
          drift = (line.ref_y - cell.run_y) * weight + (1 - weight) * drift;
        }
        if (rows_[row]) move_to(row, finder_.row_of(trunc_plus_half(rows_[row]->ref_y - drift)));
      }
    }
  }

  /// The line that goes on in a row of cells; it moves there from beside it, or is begun.
  SKEW_LINE& line_at(int row, double y) {
    // A line in the same row of cells is taken at whatever height; one from beside it has to be
    // within two noise heights.
    if (rows_[row]) return *rows_[row];
    for (const int near : {row - 1, row + 1}) {
      if (near < 0 || near >= finder_.rows || !rows_[near]) continue;
      if (std::abs(rows_[near]->ref_y - y) <= 2 * finder_.noise_height) return *rows_[near];
    }
    rows_[row] = std::make_unique<SKEW_LINE>();
    rows_[row]->ref_y = y;
    return *rows_[row];
  }

  /// As near to the target as there is a free row.
  void move_to(int row, int target) {
    // Steps back from the target towards the line's own row, which ends the search at the latest:
    // from row 5 to a target of 8, with 8 and 7 taken, the line goes to 6.
    const int step = target > row ? -1 : 1;
    while (target != row && rows_[target]) target += step;
    if (target != row) rows_[target] = std::move(rows_[row]);
  }

  void keep_sure_rows() {
    double slopes = 0, points = 0;
    for (std::unique_ptr<SKEW_LINE>& row : rows_) {
      if (!row) continue;
      // Taken before the ends are trimmed; it is also the row's weight in the common slope.
      const std::size_t count = row->points.size();
      if (count >= kFewestPoints && skew_line_trim_ends(*row)) {
        skew_line_fit(*row);
        if (verify(*row)) {
          slopes += static_cast<double>(count) * row->slope;
          points += static_cast<double>(count);
          continue;
        }
      }
      row.reset();
    }
    for (std::unique_ptr<SKEW_LINE>& row : rows_) {
      // Rows on a page run parallel, so all get the mean slope by weight: 10 points at 0.01 and 30
      // at 0.03 give 0.025. Any row left here has added at least kFewestPoints to `points`, so the
      // divisor isn't zero.
      if (row) skew_line_fit_with_slope(*row, slopes / points);
    }
  }

  /// Whether the row goes on between its points, or at least one of its ends is no text.
  bool verify(SKEW_LINE& line) const {
    line.verified = line.spacing_count != 0;
    // Without a known spacing there is nothing to check by. The row is kept but stays unverified,
    // which makes `clear_column` more careful near text.
    if (!line.verified) return true;
    const int first = line.points.front().index, last = line.points.back().index;
    line.verified = goes_on_between_points(line);
    if (line.verified) return check_ends(line, first, last);
    // A broken row may still pass by the part at either end. With points from column 2 to 20 and
    // breaks at 9 from the left and 14 from the right, these are columns 2 to 8 and 15 to 20.
    return check_ends(line, first, first_break(line, first, last, 1) - 1) ||
           check_ends(line, first_break(line, last, first, -1) + 1, last);
  }

  bool goes_on_between_points(const SKEW_LINE& line) const {
    constexpr int kLongGap = 3, kMostEmpty = 2;
    int empty = 0;
    for (std::size_t i = 1; i < line.points.size(); ++i) {
      const int from = line.points[i - 1].index, to = line.points[i].index;
      // One or two columns without a point are let pass. Between points at 4 and 10, columns 5 to
      // 9 are probed, and a third empty one in succession breaks the row.
      if (to - from < kLongGap) continue;
      for (int column = from + 1; column < to; ++column) {
        OnRow found;
        empty = probe(line, column, found) > 0 ? 0 : empty + 1;
        if (empty > kMostEmpty) return false;
      }
    }
    return true;
  }

  /// The first column without a point where the row is empty or runs through text, on the way from one end.
  int first_break(const SKEW_LINE& line, int from, int to, int step) const {
    const auto has_point = [&line](int column) {
      return std::ranges::any_of(line.points, [column](const SKEW_POINT& point) { return point.index == column; });
    };
    for (int column = from; column != to; column += step) {
      // A column with a point needs no probe, as its run has already shown that the row is there.
      if (has_point(column)) continue;
      OnRow found;
      if (probe(line, column, found) == 0 || found.straddlers > 0) return column;
    }
    return to;
  }

  /// Whether what the row is made of isn't part of text that goes on at its ends.
  bool check_ends(const SKEW_LINE& line, int first, int last) const {
    OnRow found;
    for (int column = first; column <= last; ++column) {
      // `found` adds up over all columns probed, so a straddler in this column shows as a rise in
      // the count.
      const int before = found.straddlers;
      probe(line, column, found);
      if (found.straddlers > before && straddler_has_companions(line, column)) return true;
    }
    int reached = first;
    for (int column = first - 1; column >= 0; --column) {
      const int before = found.straddlers;
      const int count = probe(line, column, found);
      // Looked at before the straddlers: once groups without the repeat flag outnumber the others
      // by more than one, the row passes even if text crosses it in this column.
      if (found.unmarked > found.marked + 1) return true;
      if (found.straddlers > before) return false;
      if (count > 0) {
        reached = column;
      } else if (reached - column > kEmptyColumns) {
        break;
      }
    }
    for (int column = last + 1; column < finder_.columns; ++column) {
      const int before = found.straddlers;
      const int count = probe(line, column, found);
      if (found.unmarked > found.marked + 1) return true;
      if (found.straddlers > before) return false;
      // Counted from the row's own end: with `last` at 20, an empty column 25 ends the search.
      if (count == 0 && column - last > kEmptyColumns) return true;
    }
    return true;
  }

  int row_at(const SKEW_LINE& line, int column) const {
    const int x = finder_.box.left + kFinderCell * column;
    return finder_.row_of(trunc_plus_half(x * line.slope + line.intercept));
  }
  /// The cells of a column that the row may run through, the likeliest first.
  template <class Visit>
  void for_cells(const SKEW_LINE& line, int column, const Visit& visit) const {
    const int row = row_at(line, column);
    for (const int near : {row, row - 1, row + 1}) {
      if (near >= 0 && near < finder_.rows && visit(finder_.groups(column, near))) return;
    }
  }

  int probe(const SKEW_LINE& line, int column, OnRow& found) const {
    int count = 0;
    // The first cell with something on the row ends the search, so the count is that of a single
    // cell.
    for_cells(line, column, [&](const FinderGroups& cell) { return (count = count_in_cell(line, cell, found)) > 0; });
    return count;
  }

  static bool lies_on(const SKEW_LINE& line, const CHAR_GROUP& group) {
    const I2BOX& box = group.box;
    const double y = (box.left + box.right) * line.slope * 0.5 + line.intercept;
    // The box has to stay within the mean size and one pixel of the row, and come within 2 pixels
    // of it. For a row at 100 and a mean size of 6, that is a top from 93 to 102 and a bottom from
    // 98 to 107.
    return box.top >= y - line.mean_size - 1 && box.bottom <= y + line.mean_size + 1 && box.top <= y + 2 &&
           box.bottom >= y - 2;
  }

  static int count_in_cell(const SKEW_LINE& line, const FinderGroups& cell, OnRow& found) {
    int count = 0;
    const auto add = [&](const CHAR_GROUP& group) {
      if (!lies_on(line, group)) return;
      ++count;
      ++(group.flags.has(GroupFlag::row_repeat) ? found.marked : found.unmarked);
    };
    for (const CHAR_GROUP* group : cell.tiny) add(*group);
    for (const CHAR_GROUP* group : cell.small) add(*group);
    // Text that crosses the row counts as one, whatever else of normal size the cell holds.
    if (straddler(line, cell)) {
      ++found.straddlers;
      return count + 1;
    }
    // Normal groups count where no low group lies on the row, so that larger dots still keep it
    // going.
    if (count == 0) for_normal(cell, add);
    return count;
  }

  /// Text that the row runs through.
  static const CHAR_GROUP* straddler(const SKEW_LINE& line, const FinderGroups& cell) {
    const CHAR_GROUP* found = nullptr;
    for_normal(cell, [&](const CHAR_GROUP& group) {
      const double y = group.box.centre().x * line.slope + line.intercept;
      const bool is_crossed = y + 1 > group.box.top && group.box.bottom > y - 1;
      // More than twice the mean size tells text from the row's own dots. `for_normal` can't be
      // stopped, so the first match is kept by the test of `found`.
      if (!found && is_crossed && group.box.height() > 2 * line.mean_size) found = &group;
    });
    return found;
  }

  bool straddler_has_companions(const SKEW_LINE& line, int column) const {
    const CHAR_GROUP* text = nullptr;
    for_cells(line, column, [&](const FinderGroups& cell) { return (text = straddler(line, cell)) != nullptr; });
    if (!text) return false;
    // The row of the text's own centre, which may differ from the cell in which the line met it.
    const int row = finder_.row_of(text->box.centre().y);
    const auto stands_near = [&](const DLIST<CHAR_GROUP>& groups) {
      for (const CHAR_GROUP* group : groups) {
        // Low groups on the line count as companions up to one spacing away from the text.
        if (lies_on(line, *group) && -group->box.h_overlap(text->box) <= line.spacing) return true;
      }
      return false;
    };
    for (int near = std::max(column - 1, 0); near <= std::min(column + 1, finder_.columns - 1); ++near) {
      const FinderGroups& cell = finder_.groups(near, row);
      if (stands_near(cell.tiny) || stands_near(cell.small)) return true;
    }
    return false;
  }

  /// Drops the row's groups, also beyond its ends as long as it goes on.
  void clear(const SKEW_LINE& line) {
    const int first = line.points.front().index, last = line.points.back().index;
    for (int column = first; column <= last; ++column) clear_column(line, column);
    // Each column that loses groups moves `end` along, so clearing goes on until more than
    // kEmptyColumns columns in succession give nothing.
    for (int column = first - 1, end = first; column >= 0 && end - column <= kEmptyColumns; --column) {
      if (clear_column(line, column) > 0) end = column;
    }
    for (int column = last + 1, end = last; column < finder_.columns && column - end <= kEmptyColumns; ++column) {
      if (clear_column(line, column) > 0) end = column;
    }
  }

  int clear_column(const SKEW_LINE& line, int column) {
    const int row = row_at(line, column);
    // What lies on an unverified row near text may be a part of letters, such as a dot or an
    // accent. It is left unless the cell has a run of its own. The 0 counts as an empty column for
    // `clear`.
    if (finder_.cell(column, row).run_y == -1 && !line.verified && stands_in_text(line, column, row)) return 0;
    int removed = 0;
    for (int near = std::max(row - 1, 0); near <= std::min(row + 1, finder_.rows - 1); ++near) {
      FinderGroups& cell = finder_.groups(column, near);
      const int tiny = remove_on_line(line, cell.tiny);
      // The cell keeps a count of its tiny groups beside the list, and both have to agree.
      cell.tiny_count -= tiny;
      removed += tiny + remove_on_line(line, cell.small);
    }
    return removed;
  }

  bool stands_in_text(const SKEW_LINE& line, int column, int row) const {
    for (int beside = std::max(column - 1, 0); beside <= std::min(column + 1, finder_.columns - 1); ++beside) {
      // A neighbour with a run of its own belongs to the row and is passed over; the column itself
      // is looked at in any case.
      if (beside != column && finder_.cell(beside, row).run_y != -1) continue;
      for (int near = std::max(row - 1, 0); near <= std::min(row + 1, finder_.rows - 1); ++near) {
        if (straddler(line, finder_.groups(beside, near))) return true;
      }
    }
    return false;
  }

  static int remove_on_line(const SKEW_LINE& line, DLIST<CHAR_GROUP>& groups) {
    int removed = 0;
    const auto is_dot = [&line](const CHAR_GROUP& group) { return lies_on(line, group); };
    take_matching(groups, is_dot, [&removed](CHAR_GROUP* group) {
      // The group is freed, not moved to another list, so no pointer to it may be used afterwards.
      group_free(group);
      ++removed;
    });
    return removed;
  }

  LINE_FINDER& finder_;
  SkewLines rows_;  // by the row of cells that each runs through where it was traced last
};

}  // namespace

void drop_dot_rows(LINE_FINDER& finder) {
  RunMarker(finder).mark();
  DotRows(finder).run();
}

}  // namespace tevk
