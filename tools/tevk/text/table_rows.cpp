#include "tools/tevk/text/table_rows.h"

#include <algorithm>
#include <functional>
#include <limits>

#include "tools/tevk/text/table_columns.h"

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

bool are_cells_in_row(PrintedZone a, PrintedZone b) {
  constexpr std::size_t kMostLines = 3;
  return std::max(a.size(), b.size()) <= kMostLines && b.front().follows_in_row && are_in_row(a.front(), b.front());
}

/// Of the cells in a row, one may have several lines. Those of two would mix.
bool is_row_of_cells(std::span<const PrintedZone> zones) {
  constexpr std::size_t kFewest = 2;
  const auto has_lines = [](PrintedZone zone) { return zone.size() > 1; };
  return zones.size() >= kFewest && std::ranges::count_if(zones, has_lines) <= 1;
}

/// For the last cell of a row and the first one of what may be the next.
bool is_row_below(PrintedZone last, PrintedZone first) {
  constexpr int kFurthest = 8;  // letter heights
  const int distance = first.front().baseline - last.front().baseline;
  return distance > 0 && distance <= kFurthest * last.front().letter_height;
}

}  // namespace

bool has_rows(PrintedZone zone) {
  constexpr int kFewest = 2;
  const auto rows = std::ranges::count_if(zone, &PrintedLine::has_wide_gap);
  return rows >= kFewest && 2 * rows > std::ssize(zone);
}

std::size_t count_cells(std::span<const PrintedZone> zones) {
  std::size_t count = 0;
  if (zones.empty() || zones.front().front().follows_in_row) return 0;  // behind a row that would mix
  while (count < zones.size() && (count == 0 || is_row_below(zones[count - 1], zones[count]))) {
    const auto rest = zones.subspan(count);
    const auto last = std::ranges::adjacent_find(rest, std::not_fn(are_cells_in_row));
    const auto row = last == rest.end() ? rest : rest.first(last - rest.begin() + 1);
    if (!is_row_of_cells(row)) break;
    count += row.size();
  }
  return count;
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
