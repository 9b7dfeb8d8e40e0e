#include "tools/tevk/text/printed_cells.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <vector>

namespace tevk {
namespace {

bool is_short(const PrintedLine& line) {
  constexpr int kLongest = 4;  // letters
  return line.letter_count <= kLongest;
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

bool is_number(const PrintedLine& line) { return line.digit_count > 0 && line.digit_count == line.letter_count; }

/// Page numbers with the same right side, each in a zone of its own, end rows wherever these come: borders round the
/// links of a printed list of contents part them from their titles.
void mark_page_numbers(std::span<PrintedLine> lines) {
  constexpr std::ptrdiff_t kFewest = 4;
  const auto follows_title = [lines](const PrintedLine& number) {
    return std::ranges::any_of(lines, [&number](const PrintedLine& line) {
      return line.letter_count > 0 && !is_number(line) && line.right <= number.left && are_in_row(line, number);
    });
  };
  std::vector<PrintedLine*> numbers;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const bool begins_zone = i == 0 || lines[i - 1].zone != lines[i].zone;
    const bool ends_zone = i + 1 == lines.size() || lines[i + 1].zone != lines[i].zone;
    const bool is_alone = begins_zone && ends_zone && is_short(lines[i]) && is_number(lines[i]);
    if (is_alone && follows_title(lines[i])) numbers.push_back(&lines[i]);
  }
  for (PrintedLine* number : numbers) {
    const auto is_aligned = [number](const PrintedLine* other) {
      return 2 * std::abs(other->right - number->right) <= number->letter_width;
    };
    number->is_number_cell |= std::ranges::count_if(numbers, is_aligned) >= kFewest;
  }
}

}  // namespace

bool is_numbering(PrintedZone zone) {
  constexpr std::size_t kFewestItems = 3;
  int letters = 0, digits = 0;
  for (const PrintedLine& line : zone) {
    if (!is_short(line)) return false;
    letters += line.letter_count;
    digits += line.digit_count;
  }
  return zone.size() >= kFewestItems && 3 * digits >= letters;
}

void mark_cells(std::span<PrintedLine> all) {
  std::span<PrintedLine> lines = all;
  const PrintedLine* first = nullptr;  // of the zone before
  for (PrintedLine& line : lines) {
    if (first && first->zone == line.zone) continue;
    line.follows_in_row = first && !line.is_on_side && first->right <= line.left && are_in_row(*first, line);
    first = &line;
  }

  const auto are_apart = [](const PrintedLine& a, const PrintedLine& b) {
    return a.zone == b.zone || !is_short(a) || !is_short(b) || b.baseline <= a.baseline || b.left >= a.right ||
           a.left >= b.right;
  };
  while (!lines.empty()) {
    const auto last = std::ranges::adjacent_find(lines, are_apart);
    const std::size_t count = last == lines.end() ? lines.size() : last - lines.begin() + 1;
    const bool are_numbers = is_numbering(lines.first(count));
    for (PrintedLine& line : lines.first(count)) line.is_number_cell = are_numbers;
    lines = lines.subspan(count);
  }
  mark_page_numbers(all);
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

}  // namespace tevk
