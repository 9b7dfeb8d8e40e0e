// The order of a region's lines: row by row, and from left to right where several stand in a row.
#include <algorithm>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

constexpr double kSameRow = 0.4;  // common height, of the lower line

int width_of(const BK_LINE& line) { return line.right - line.left; }

int compare_lines_by_left(const TEXT_LINE* a, const TEXT_LINE* b) {
  const BK_LINE& first = *bk_line_of(*a);
  const BK_LINE& second = *bk_line_of(*b);
  if (first.left != second.left) return first.left < second.left ? -1 : 1;
  return first.top < second.top ? -1 : first.top > second.top;
}

/// The height that a line stands at, once the slope of the region is taken out.
struct Level {
  Level(const BK_LINE& line, double slope) : top(line.top_line), bottom(line.baseline) {
    const double rise = (line.slope - slope) * (line.left + line.right) / 2;
    top += rise;
    bottom += rise;
  }
  double middle() const { return (top + bottom) / 2; }
  double height() const { return bottom - top; }
  double common_height(const Level& other) const { return std::min(bottom, other.bottom) - std::max(top, other.top); }

  double top;
  double bottom;
};

/// Lines that stand beside each other; in the list they follow each other.
struct Row {
  TEXT_LINE* first;
  TEXT_LINE* last;
  Level last_level;
  Level level;  // of all

  /// The height that a line has in common with the last one, less half of what it hasn't.
  double match(const Level& line) const {
    const double common = line.common_height(last_level);
    return common - (last_level.height() - common) / 2;
  }
};

class RowSorter {
 public:
  RowSorter(DLIST<TEXT_LINE>& lines, double slope) : lines_(lines), slope_(slope) {}

  void add(TEXT_LINE* line) {
    const Level level = level_of(line);
    if (Row* row = find_row(level)) {
      add_to_row(line, level, *row);
    } else {
      start_row(line, level);
    }
  }

 private:
  Level level_of(const TEXT_LINE* line) const { return Level(*bk_line_of(*line), slope_); }

  Row* find_row(const Level& line) {
    Row* widest = nullptr;
    Row* nearest = nullptr;
    double widest_common = 0;
    double best_match = 0;
    for (Row& row : rows_) {
      const double common = row.level.common_height(line);
      if (common <= 0) continue;  // nor has the row's last line anything in common with it
      if (common > widest_common) {
        widest = &row;
        widest_common = common;
      }
      const double match = row.match(line);
      if (match > best_match) {
        nearest = &row;
        best_match = match;
      }
    }
    if (!widest) return nullptr;
    const bool takes_nearest = nearest && nearest != widest && best_match > widest->match(line);
    Row* row = takes_nearest ? nearest : widest;
    const double score = takes_nearest ? best_match : widest_common;
    return score >= kSameRow * std::min(line.height(), row->last_level.height()) ? row : nullptr;
  }

  void add_to_row(TEXT_LINE* line, const Level& level, Row& row) {
    TEXT_LINE* behind = lines_.next_of(row.last);
    TEXT_LINE* member = row.first;
    while (member != behind && !goes_before(line, member)) member = lines_.next_of(member);
    insert_before(member, line);
    if (member == row.first) row.first = line;
    if (member == behind) {
      row.last = line;
      row.last_level = level;
    }
    row.level.top = std::min(row.level.top, level.top);
    row.level.bottom = std::max(row.level.bottom, level.bottom);
  }

  /// Whether a line goes in front of a member of its row.
  bool goes_before(const TEXT_LINE* text_line, const TEXT_LINE* text_member) const {
    const BK_LINE& line = *bk_line_of(*text_line);
    const BK_LINE& member = *bk_line_of(*text_member);
    if (line.right <= member.left) return true;
    const int common = 2 * (std::min(line.right, member.right) - std::max(line.left, member.left));
    if (common < std::min(width_of(line), width_of(member))) return member.left > line.left;
    return level_of(text_member).bottom > level_of(text_line).bottom;
  }

  /// In front of the row that comes next below the line.
  void start_row(TEXT_LINE* line, const Level& level) {
    auto next = rows_.end();
    for (auto row = rows_.begin(); row != rows_.end(); ++row) {
      const double middle = row->last_level.middle();
      if (middle >= level.middle() && (next == rows_.end() || middle < next->last_level.middle())) next = row;
    }
    insert_before(next == rows_.end() ? nullptr : next->first, line);
    rows_.insert(next, {line, line, level, level});
  }

  void insert_before(TEXT_LINE* place, TEXT_LINE* text_line) {
    if (place) {
      DLIST_ITERATOR<TEXT_LINE>(lines_, place).insert_before(text_line);
    } else {
      lines_.append_at_end(text_line);
    }
  }

  DLIST<TEXT_LINE>& lines_;
  double slope_;
  std::vector<Row> rows_;
};

}  // namespace

void sort_and_merge_lines(POLY_REGN& region) {
  DLIST<TEXT_LINE> unsorted(std::move(region.text_lines));
  unsorted.sort(compare_lines_by_left);
  const double skew = blocking_of(region).skew;
  RowSorter sorter(region.text_lines, skew != kUnsetFit ? skew : 0);
  while (TEXT_LINE* line = unsorted.pop_front()) sorter.add(line);
}

}  // namespace tevk
