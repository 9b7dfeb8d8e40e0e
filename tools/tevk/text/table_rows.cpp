#include "tools/tevk/text/table_rows.h"

#include <algorithm>
#include <limits>

namespace tevk {
namespace {

PrintedRow parts_of(const PrintedRow& row) {
  PrintedRow parts;
  for (const PrintedLine& line : row) {
    if (!line.has_wide_gap) {
      parts.push_back(line);
      continue;
    }
    for (std::span<const LETTER> rest = line.letters; !rest.empty();) {
      const auto gap = std::ranges::find_if(rest, is_wide_gap);
      if (gap != rest.begin()) parts.emplace_back(rest.first(gap - rest.begin()));
      rest = rest.last(rest.end() - gap - (gap != rest.end()));
    }
  }
  return parts.empty() ? row : parts;
}

}  // namespace

bool has_rows(PrintedZone zone) {
  constexpr int kFewest = 2;
  const auto rows = std::ranges::count_if(zone, &PrintedLine::has_wide_gap);
  return rows >= kFewest && 2 * rows > std::ssize(zone);
}

std::vector<PrintedRow> rows_of_table(std::span<const PrintedZone> columns) {
  std::vector<PrintedRow> rows;
  for (const PrintedZone column : columns) {
    for (const PrintedLine& line : column) {
      const auto row = std::ranges::find_if(rows, [&line](const PrintedRow& r) {
        return std::ranges::all_of(r, [&line](const PrintedLine& part) { return are_in_row(part, line); });
      });
      if (row == rows.end()) {
        rows.push_back({line});
      } else {
        row->insert(std::ranges::upper_bound(*row, line.left, {}, &PrintedLine::left), line);
      }
    }
  }
  std::ranges::stable_sort(rows, {}, [](const PrintedRow& row) { return row.front().baseline; });
  std::ranges::transform(rows, rows.begin(), parts_of);
  return rows;
}

RowGrid::RowGrid(const std::vector<PrintedRow>& rows)
    : left_(std::numeric_limits<int>::max()), letter_width_(std::numeric_limits<double>::max()) {
  constexpr int kFewestLetters = 4;
  double shorter_ones = letter_width_;
  for (const PrintedRow& row : rows) {
    left_ = std::min(left_, row.front().left);
    for (const PrintedLine& part : row) {
      if (part.length == 0) continue;
      double& width = part.length < kFewestLetters ? shorter_ones : letter_width_;
      width = std::min(width, static_cast<double>(part.right - part.left) / part.length);
    }
  }
  if (letter_width_ == std::numeric_limits<double>::max()) letter_width_ = shorter_ones;
  letter_width_ = std::max(letter_width_, 1.0);
}

int RowGrid::spaces_before(const PrintedRow& row, std::size_t part, int length) const {
  constexpr double kWordSpace = 1.5;  // letter widths
  const PrintedLine& next = row[part];
  const bool is_next_word = part > 0 && next.left - row[part - 1].right < kWordSpace * next.letter_width;
  if (is_next_word && !next.is_number_cell) return 1;
  return std::max(part > 0 ? 1 : 0, static_cast<int>((next.left - left_) / letter_width_) - length);
}

}  // namespace tevk
