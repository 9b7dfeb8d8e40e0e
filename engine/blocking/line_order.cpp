// The order of a region's lines: row by row, and from left to right where several stand in a row.
#include <algorithm>
#include <vector>

#include "engine/blocking/line_assign.h"
#include "engine/blocking/line_ops.h"

namespace tevk {
namespace {

constexpr double kSameRow = 0.4;  // common height, of the lower line

double middle_of(const BK_LINE& line) { return (line.top_line + line.baseline) / 2; }
double height_of(const BK_LINE& line) { return line.baseline - line.top_line; }
int width_of(const BK_LINE& line) { return line.right - line.left; }

int compare_lines_by_left(const TEXT_LINE* a, const TEXT_LINE* b) {
  const BK_LINE& first = *bk_line_of(*a);
  const BK_LINE& second = *bk_line_of(*b);
  if (first.left != second.left) return first.left < second.left ? -1 : 1;
  return first.top < second.top ? -1 : first.top > second.top;
}

/// Lines that stand beside each other; in the list they follow each other.
struct Row {
  TEXT_LINE* first;
  TEXT_LINE* last;
  double top;
  double bottom;

  double common_height(const BK_LINE& line) const {
    return std::min(bottom, line.baseline) - std::max(line.top_line, top);
  }
  /// The height that a line has in common with the last one, less half of what it hasn't.
  double match(const BK_LINE& line) const {
    const double common = line_band_overlap(line, *bk_line_of(*last));
    return common - (height_of(*bk_line_of(*last)) - common) / 2;
  }
};

/// Whether a line goes in front of a member of its row.
bool goes_before(const BK_LINE& line, const BK_LINE& member) {
  if (line.right <= member.left) return true;
  const int common = 2 * (std::min(line.right, member.right) - std::max(line.left, member.left));
  const int narrower = std::min(width_of(line), width_of(member));
  return common < narrower ? member.left > line.left : member.baseline > line.baseline;
}

class RowSorter {
 public:
  explicit RowSorter(DLIST<TEXT_LINE>& lines) : lines_(lines) {}

  void add(TEXT_LINE* text_line) {
    const BK_LINE& line = *bk_line_of(*text_line);
    Row* row = find_row(line);
    if (row) {
      add_to_row(text_line, *row);
    } else {
      start_row(text_line);
    }
  }

 private:
  Row* find_row(const BK_LINE& line) {
    Row* widest = nullptr;
    Row* nearest = nullptr;
    double widest_common = 0;
    double best_match = 0;
    for (Row& row : rows_) {
      const double common = row.common_height(line);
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
    return score >= kSameRow * std::min(height_of(line), height_of(*bk_line_of(*row->last))) ? row : nullptr;
  }

  void add_to_row(TEXT_LINE* text_line, Row& row) {
    const BK_LINE& line = *bk_line_of(*text_line);
    TEXT_LINE* behind = lines_.next_of(row.last);
    TEXT_LINE* member = row.first;
    while (member != behind && !goes_before(line, *bk_line_of(*member))) member = lines_.next_of(member);
    insert_before(member, text_line);
    if (member == row.first) row.first = text_line;
    if (member == behind) row.last = text_line;
    row.top = std::min(row.top, line.top_line);
    row.bottom = std::max(row.bottom, line.baseline);
  }

  /// In front of the row that comes next below the line.
  void start_row(TEXT_LINE* text_line) {
    const BK_LINE& line = *bk_line_of(*text_line);
    auto next = rows_.end();
    for (auto row = rows_.begin(); row != rows_.end(); ++row) {
      const double middle = middle_of(*bk_line_of(*row->last));
      if (middle >= middle_of(line) && (next == rows_.end() || middle < middle_of(*bk_line_of(*next->last))))
        next = row;
    }
    insert_before(next == rows_.end() ? nullptr : next->first, text_line);
    rows_.insert(next, {text_line, text_line, line.top_line, line.baseline});
  }

  void insert_before(TEXT_LINE* place, TEXT_LINE* text_line) {
    if (place) {
      DLIST_ITERATOR<TEXT_LINE>(lines_, place).insert_before(text_line);
    } else {
      lines_.append_at_end(text_line);
    }
  }

  DLIST<TEXT_LINE>& lines_;
  std::vector<Row> rows_;
};

}  // namespace

void sort_and_merge_lines(DLIST<TEXT_LINE>& lines) {
  DLIST<TEXT_LINE> unsorted(std::move(lines));
  unsorted.sort(compare_lines_by_left);
  RowSorter sorter(lines);
  while (TEXT_LINE* line = unsorted.pop_front()) sorter.add(line);
}

}  // namespace tevk
