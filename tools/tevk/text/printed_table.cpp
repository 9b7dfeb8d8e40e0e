/*
 * Lays out a found table as text for a font of fixed width. The lines of its cells are first
 * gathered into rows, from which the width, start and alignment of each column follow in letters;
 * then each row is written, with spaces up to where its entries begin. Positions on the page serve
 * to tell the alignment, while the room comes from text lengths.
 */
#include "tools/tevk/text/printed_table.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <functional>
#include <map>
#include <numeric>
#include <utility>
#include <vector>

#include "host/base/statistics.h"

namespace tevk {
namespace {

/// A line of a cell, as it is printed.
struct Entry {
  std::u16string text;
  CellPlace place;
  int left;  // on the page
  int right;
  int length() const { return static_cast<int>(text.size()); }
};
/// By the row of the table and the line in it, from left to right.
using PrintedRows = std::map<std::pair<int, int>, std::vector<Entry>>;

// The second line of a cell goes to {row, 1}, beside the second lines of its neighbours. Lines
// without letters are skipped before they are counted, so they leave no gap, and a row with no
// text at all gets no line.
PrintedRows rows_of(const CTable& table, PrintedZone lines) {
  const std::vector<CellPlace> places = cell_places(table);
  std::vector<int> line_counts(places.size());
  PrintedRows rows;
  for (const PrintedLine& line : lines) {
    const std::size_t cell = line.letters.front().cell;
    if (cell >= places.size() || line.letter_count == 0) continue;
    Entry entry{{}, places[cell], line.left, line.right};
    append_line(entry.text, line);
    // Spaces at the end would widen the column and push right-aligned text to the left.
    entry.text.resize(entry.text.find_last_not_of(kSpaceCode) + 1);
    rows[{places[cell].row, line_counts[cell]++}].push_back(std::move(entry));
  }
  for (auto& [place, row] : rows) std::ranges::sort(row, {}, [](const Entry& entry) { return entry.place.column; });
  return rows;
}

struct Column {
  int begin = 0;  // in letters
  int width = 0;
  bool is_right_aligned = false;
};

std::vector<Column> columns_of(const PrintedRows& rows, int count) {
  constexpr int kGap = 2;  // spaces
  std::vector<Column> columns(count);
  std::vector<std::vector<int>> lefts(count), rights(count);
  for (const auto& [place, row] : rows) {
    for (const Entry& entry : row) {
      if (entry.place.columns > 1) continue;
      const int column = entry.place.column;
      columns[column].width = std::max(columns[column].width, entry.length());
      lefts[column].push_back(entry.left);
      rights[column].push_back(entry.right);
    }
  }
  const auto spread = [](const std::vector<int>& places) {
    const int usual = ranked_value(places);
    return std::transform_reduce(places.begin(), places.end(), 0, std::plus(),
                                 [usual](int place) { return std::abs(place - usual); });
  };
  for (int i = 0; i < count; ++i) {
    // The side whose places scatter less is the aligned one; a tie means left. The check for an
    // empty column comes first, so spread gets at least one place.
    columns[i].is_right_aligned = !lefts[i].empty() && spread(rights[i]) < spread(lefts[i]);
    // This needs the final width of the column before, with what was added for wide entries, so
    // columns are settled from left to right.
    if (i > 0) columns[i].begin = columns[i - 1].begin + columns[i - 1].width + kGap;
    // What reaches across several columns needs room when something follows.
    int missing = 0;
    for (const auto& [place, row] : rows) {
      for (const Entry& entry : row) {
        const bool ends_here = entry.place.columns > 1 && entry.place.column + entry.place.columns == i + 1;
        // The last entry of a row may run over its columns, as nothing stands behind it.
        // Otherwise, with columns of 4 and 5 letters, the second begins at 6 and ends at 11: an
        // entry of 14 across both adds 3 to the second.
        if (!ends_here || &entry == &row.back()) continue;
        const int end = columns[entry.place.column].begin + entry.length();
        missing = std::max(missing, end - columns[i].begin - columns[i].width);
      }
    }
    columns[i].width += missing;
  }
  return columns;
}

}  // namespace

std::u16string printed_table(const CTable& table, PrintedZone lines) {
  const PrintedRows rows = rows_of(table, lines);
  int count = 0;
  for (const CellPlace& place : cell_places(table)) count = std::max(count, place.column + place.columns);
  const std::vector<Column> columns = columns_of(rows, count);
  std::u16string text;
  for (const auto& [place, row] : rows) {
    std::u16string line;
    for (const Entry& entry : row) {
      const Column& column = columns[entry.place.column];
      const bool is_right_aligned = column.is_right_aligned && entry.place.columns == 1;
      const int begin = column.begin + (is_right_aligned ? column.width - entry.length() : 0);
      if (!line.empty()) line += kSpaceCode;
      // The line never shrinks here, which would cut off text that already reaches past this
      // column. The space added before keeps such entries apart.
      line.resize(std::max<std::size_t>(begin, line.size()), kSpaceCode);
      line += entry.text;
    }
    text += line + u'\n';
  }
  return text;
}

}  // namespace tevk
