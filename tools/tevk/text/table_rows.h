#pragma once
// Tables without rules come as a zone for each column. They are printed row by row.
#include <span>
#include <vector>

#include "host/page/letter.h"
#include "host/page/page_line.h"

namespace tevk {

/// A line of one zone, up to its line end.
struct PrintedLine {
  std::span<const LETTER> letters;

  int zone() const { return letters.front().zone; }
  int baseline() const { return letters.front().baseline; }
};
using PrintedZone = std::span<const PrintedLine>;

/// What is printed in one line: parts that stand beside each other, from left to right.
using PrintedRow = std::vector<PrintedLine>;

/// How many zones, from the first on, are columns of one table; 1 when it stands for itself. Between rules the cells
/// stay apart.
std::size_t count_table_columns(std::span<const PrintedZone> zones, std::span<const RLINE> rules);

/// The rows of a table with these columns.
std::vector<PrintedRow> rows_of_table(std::span<const PrintedZone> columns);

/// Where the parts of rows begin when every letter is as wide as the others.
class RowGrid {
 public:
  explicit RowGrid(const std::vector<PrintedRow>& rows);

  /// How many spaces come before the part of a row that has `length` letters so far.
  int spaces_before(const PrintedRow& row, std::size_t part, int length) const;

 private:
  int left_;
  double letter_width_;  // so small that every part ends before the next one begins
};

}  // namespace tevk
