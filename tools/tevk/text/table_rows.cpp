#include "tools/tevk/text/table_rows.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <tuple>

namespace tevk {
namespace {

int left_of(const PrintedLine& line) { return line.letters.front().left; }
int right_of(const PrintedLine& line) {
  const auto last = std::ranges::find_if_not(line.letters.rbegin(), line.letters.rend(), &LETTER::is_space);
  return last == line.letters.rend() ? left_of(line) : last->right();
}

int mean_size(const PrintedLine& line, uint16_t LETTER::*side) {
  int sum = 0, count = 0;
  for (const LETTER& letter : line.letters) {
    if (letter.is_space()) continue;
    sum += letter.*side;
    ++count;
  }
  return count == 0 ? 1 : std::max(1, sum / count);
}

int printed_length(const PrintedLine& line) {
  int length = 0;
  for (const LETTER& letter : line.letters) {
    if (!letter.is_line_end()) length += letter.is_space() ? letter.space_count : 1;
  }
  return length;
}

bool are_in_row(const PrintedLine& a, const PrintedLine& b) {
  const int height = std::min(mean_size(a, &LETTER::height), mean_size(b, &LETTER::height));
  const bool apart = right_of(a) <= left_of(b) || right_of(b) <= left_of(a);
  return apart && 2 * std::abs(a.baseline() - b.baseline()) < height;
}

bool is_rule_between(const PrintedLine& a, const PrintedLine& b, std::span<const RLINE> rules) {
  const auto& [left, right] = left_of(a) < left_of(b) ? std::tie(a, b) : std::tie(b, a);
  const int from = right_of(left), to = left_of(right), y = left.baseline();
  return std::ranges::any_of(rules, [=](const RLINE& rule) {
    const int x = (rule.x1 + rule.x2) / 2;
    return rule.is_vertical() && from <= x && x <= to && std::min(rule.y1, rule.y2) < y &&
           y < std::max(rule.y1, rule.y2);
  });
}

/// The lines of one column where there are some of another: how many have one of those beside them, and what tells a
/// column of a table from a column of text.
struct SharedRows {
  int lines = 0;
  int matched = 0;
  int letters = 0;
  int digits = 0;

  SharedRows(PrintedZone zone, PrintedZone other, std::span<const RLINE> rules) {
    const int margin = mean_size(other.front(), &LETTER::height) / 2;
    for (const PrintedLine& line : zone) {
      if (line.baseline() < other.front().baseline() - margin) continue;
      if (line.baseline() > other.back().baseline() + margin) continue;
      ++lines;
      matched += std::ranges::any_of(
          other, [&](const PrintedLine& o) { return are_in_row(line, o) && !is_rule_between(line, o, rules); });
      for (const LETTER& letter : line.letters) {
        letters += !letter.is_space();
        digits += letter.code >= u'0' && letter.code <= u'9';
      }
    }
  }
  int letters_in_line() const { return letters / std::max(1, lines); }
  bool has_numbers() const { return 2 * digits >= letters; }
};

/// Numbers or labels beside something else, row for row. Columns of a text may have common rows as well.
bool are_columns_of_table(PrintedZone a, PrintedZone b, int fewest_rows, std::span<const RLINE> rules) {
  constexpr int kShortLabel = 16, kLongText = 30;  // letters in a line
  const SharedRows in_a(a, b, rules), in_b(b, a, rules);
  const auto& [fewer, more] = in_a.lines <= in_b.lines ? std::tie(in_a, in_b) : std::tie(in_b, in_a);
  if (fewer.matched < fewest_rows || 5 * fewer.matched < 4 * fewer.lines) return false;

  const auto [shorter, longer] = std::minmax({in_a.letters_in_line(), in_b.letters_in_line()});
  // Numbers in the margin count lines of a text now and then.
  if (2 * more.matched < more.lines && longer > kLongText) return false;
  return in_a.has_numbers() || in_b.has_numbers() || (shorter < kShortLabel && 3 * shorter < 2 * longer);
}

}  // namespace

std::size_t count_table_columns(std::span<const PrintedZone> zones, std::span<const RLINE> rules) {
  std::size_t count = 1;
  const auto belongs = [&](PrintedZone zone) {
    const int fewest_rows = count == 1 ? 2 : 1;
    return std::ranges::any_of(zones.first(count),
                               [&](PrintedZone z) { return are_columns_of_table(z, zone, fewest_rows, rules); });
  };
  while (count < zones.size() && belongs(zones[count])) ++count;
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
        row->insert(std::ranges::upper_bound(*row, left_of(line), {}, left_of), line);
      }
    }
  }
  std::ranges::stable_sort(rows, {}, [](const PrintedRow& row) { return row.front().baseline(); });
  return rows;
}

RowGrid::RowGrid(const std::vector<PrintedRow>& rows)
    : left_(std::numeric_limits<int>::max()), letter_width_(std::numeric_limits<double>::max()) {
  constexpr int kFewestLetters = 4;
  for (const PrintedRow& row : rows) {
    left_ = std::min(left_, left_of(row.front()));
    for (const PrintedLine& part : row) {
      const int width = right_of(part) - left_of(part), length = printed_length(part);
      if (length >= kFewestLetters) letter_width_ = std::min(letter_width_, static_cast<double>(width) / length);
    }
  }
  letter_width_ = std::max(letter_width_, 1.0);
}

int RowGrid::spaces_before(const PrintedRow& row, std::size_t part, int length) const {
  constexpr double kWordSpace = 1.5;  // letter widths
  const int left = left_of(row[part]);
  if (part > 0 && left - right_of(row[part - 1]) < kWordSpace * mean_size(row[part], &LETTER::width)) return 1;
  return std::max(part > 0 ? 1 : 0, static_cast<int>((left - left_) / letter_width_) - length);
}

}  // namespace tevk
