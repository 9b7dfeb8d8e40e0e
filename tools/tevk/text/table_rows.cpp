/*
 * Turns the printed lines of a table into rows of parts and finds how many spaces keep those parts
 * aligned as text. Lines from all columns are joined into rows where are_in_row accepts them,
 * sorted by baseline, and only then cut at wide gaps. Rows can next be split into lists that stand
 * side by side. These steps read the first or last part of a row unchecked, so no row may be
 * empty. RowGrid measures a set of rows once and then answers for one part at a time.
 */
#include "tools/tevk/text/table_rows.h"

#include <algorithm>
#include <limits>

#include "host/base/statistics.h"

namespace tevk {
namespace {

bool is_digit(char16_t code) { return code >= u'0' && code <= u'9'; }

/// Whether a new column begins behind a space. Few spaces may stand for a wide gap behind a number.
bool ends_part(const PrintedLine& line, const LETTER& space) {
  constexpr int kWidest = 3;  // letter widths
  if (is_wide_gap(space)) return true;
  // The first and last letters are ruled out because the next lines read the letter on either side
  // of the space.
  if (!space.is_space() || &space == &line.letters.front() || &space == &line.letters.back()) return false;
  const LETTER &before = *(&space - 1), &behind = *(&space + 1);
  return is_digit(before.code) && !is_digit(behind.code) && !behind.is_space() &&
         behind.left - before.right() > kWidest * line.letter_width;
}

PrintedRow parts_of(const PrintedRow& row) {
  PrintedRow parts;
  for (const PrintedLine& line : row) {
    if (!line.has_wide_gap) {
      parts.push_back(line);
      continue;
    }
    for (std::span<const LETTER> rest = line.letters; !rest.empty();) {
      const auto gap = std::ranges::find_if(rest, [&line](const LETTER& letter) { return ends_part(line, letter); });
      if (gap != rest.begin()) parts.emplace_back(rest.first(gap - rest.begin()));
      // Drops the gap along with the part before it, or the loop would find the same gap again.
      rest = rest.last(rest.end() - gap - (gap != rest.end()));
    }
  }
  // A row of nothing but gaps yields no parts and is kept as it was, so that front() and back()
  // stay valid.
  return parts.empty() ? row : parts;
}

bool begins_entry(const PrintedRow& row, std::size_t part) {
  return part > 0 && is_digit(last_letter(row[part - 1]).code) && !is_digit(row[part].letters.front().code) &&
         row[part].letters.front().code != u'.';
}

int last_number(const PrintedLine& line) {
  constexpr int kLargest = 99999;
  int number = 0;
  for (const LETTER& letter : line.letters) {
    if (letter.is_space()) continue;
    // Any other letter starts the number again: "12a" gives 0, while "a 1 2" gives 12 because
    // spaces are passed over. The cap keeps long runs of digits from overflowing.
    number = is_digit(letter.code) ? std::min(10 * number + letter.code - u'0', kLargest) : 0;
  }
  return number;
}

/// Whether words and a number stand in most rows, with dots between them or numbers that rise.
bool leads_to_numbers(const std::vector<PrintedRow>& rows) {
  constexpr int kFewestRows = 4, kFewestDots = 5;
  int led = 0, last = 0;
  for (const PrintedRow& row : rows) {
    int dots = 0, others = 0;
    for (const PrintedLine& part : row) {
      dots += part.dot_count;
      others += part.letter_count - part.dot_count - part.digit_count;
    }
    const int number = last_number(row.back());
    led += number > 0 && others > 0 && (dots >= kFewestDots || number >= last);
    // A row without a number leaves 0 here, so any number in the next row counts as risen.
    last = number;
  }
  // Four fifths must qualify: 4 of 5 rows pass, 4 of 6 fail because 20 < 24.
  return led >= kFewestRows && 5 * led >= 4 * std::ssize(rows);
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

std::vector<std::vector<PrintedRow>> lists_of(std::vector<PrintedRow> rows) {
  std::vector<int> begins;  // of the second list
  for (const PrintedRow& row : rows) {
    std::size_t part = 1;
    while (part < row.size() && !begins_entry(row, part)) ++part;
    if (part < row.size()) begins.push_back(row[part].left);
  }
  if (begins.empty()) return {std::move(rows)};
  // One letter width of slack lets entries that start slightly further left still fall into the
  // second list.
  const int side = ranked_value(begins, 0.1) - rows.front().front().letter_width;
  std::vector<PrintedRow> first, others;
  for (const PrintedRow& row : rows) {
    const auto next = std::ranges::find_if(row, [side](const PrintedLine& part) { return part.left >= side; });
    if (next != row.begin()) first.emplace_back(row.begin(), next);
    if (next != row.end()) others.emplace_back(next, row.end());
  }
  // The loop above copied the parts, so the rows are still whole and can be returned unsplit.
  if (!leads_to_numbers(first)) return {std::move(rows)};
  // The rest may hold further lists. It has fewer parts than before, as the first list took some,
  // so the recursion ends.
  std::vector<std::vector<PrintedRow>> lists = lists_of(std::move(others));
  if (!leads_to_numbers(lists.front())) return {std::move(rows)};
  lists.insert(lists.begin(), std::move(first));
  return lists;
}

RowGrid::RowGrid(const std::vector<PrintedRow>& rows)
    : left_(std::numeric_limits<int>::max()), letter_width_(std::numeric_limits<double>::max()) {
  constexpr int kFewestLetters = 4;
  double shorter_ones = letter_width_;
  for (const PrintedRow& row : rows) {
    left_ = std::min(left_, row.front().left);
    for (const PrintedLine& part : row) {
      if (part.length == 0) continue;
      // Short parts count only when there is no longer one, since a few narrow letters would
      // shrink the unit for the whole table.
      double& width = part.length < kFewestLetters ? shorter_ones : letter_width_;
      width = std::min(width, static_cast<double>(part.right - part.left) / part.length);
    }
  }
  if (letter_width_ == std::numeric_limits<double>::max()) letter_width_ = shorter_ones;
  // Keeps spaces_before from dividing by zero.
  letter_width_ = std::max(letter_width_, 1.0);
}

int RowGrid::spaces_before(const PrintedRow& row, std::size_t part, int length) const {
  constexpr double kWordSpace = 1.5;  // letter widths
  const PrintedLine& next = row[part];
  const bool is_next_word = part > 0 && next.left - row[part - 1].right < kWordSpace * next.letter_width;
  if (is_next_word && !next.is_number_cell) return 1;
  // With left_ 100, letter width 10, a part at 400 and 22 letters so far, this gives 30 - 22 = 8.
  // Text that already reaches past the column still gets one space, except before the first part.
  return std::max(part > 0 ? 1 : 0, static_cast<int>((next.left - left_) / letter_width_) - length);
}

}  // namespace tevk
