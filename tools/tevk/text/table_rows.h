#pragma once
#include <span>
#include <vector>

#include "tools/tevk/text/printed_line.h"

namespace tevk {

/// What is printed in one line: parts that stand beside each other, from left to right.
using PrintedRow = std::vector<PrintedLine>;

/// Whether the lines of a zone are rows of a table: wide gaps part most of them.
bool has_rows(PrintedZone zone);

/// The rows of a table with these columns. Where one of them holds several, as wide gaps tell, its lines are parted.
std::vector<PrintedRow> rows_of_table(std::span<const PrintedZone> columns);

/// Lists that lead to numbers, as those of contents do, are read one after the other where they stand side by side.
std::vector<std::vector<PrintedRow>> lists_of(std::vector<PrintedRow> rows);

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
