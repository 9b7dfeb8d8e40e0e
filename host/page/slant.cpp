/*
 * Estimates how far print is tilted, and carries table cells back to where they lie on the tilted
 * page. Long lines give a first slope by their baselines if there are enough of them. A search
 * around it, or else around level, then prefers the slope at which words gather in the fewest,
 * fullest rows.
 */
#include "host/page/slant.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "host/base/statistics.h"

namespace tevk {
namespace {

std::vector<double> slopes_of_lines(std::span<const LETTER> letters) {
  constexpr int kLong = 12;  // letter heights
  std::vector<double> slopes;
  const LETTER *first = nullptr, *last = nullptr;
  const auto end_line = [&] {
    const int width = first ? last->left - first->left : 0;
    // Over a short line, one pixel of baseline error would weigh too much. With a first letter 20
    // high, the line must span more than 240 pixels.
    if (first && width > kLong * first->height) {
      slopes.push_back(static_cast<double>(last->baseline - first->baseline) / width);
    }
    first = nullptr;
  };
  for (const LETTER& letter : letters) {
    if (first && letter.zone != first->zone) end_line();
    if (!letter.is_space()) {
      if (!first) first = &letter;
      last = &letter;
    }
    if (letter.is_line_end()) end_line();
  }
  return slopes;
}

struct Point {
  int x, y;
};

std::vector<Point> word_starts(std::span<const LETTER> letters) {
  std::vector<Point> words;
  bool is_in_word = false;
  for (const LETTER& letter : letters) {
    if (!letter.is_space() && !is_in_word) words.push_back({letter.left, letter.baseline});
    is_in_word = !letter.is_space();
  }
  return words;
}

/// The more words share rows, the larger: the sum of the rows' squares.
long common_rows(std::span<const Point> words, double slope) {
  constexpr int kRow = 4;  // pixels
  std::vector<int> rows;
  // Takes the tilt out of y. Rounding down, not towards zero, keeps rows equally high for negative
  // values too.
  for (const Point& word : words) rows.push_back(static_cast<int>(std::floor((word.y - slope * word.x) / kRow)));
  std::ranges::sort(rows);
  long sum = 0;
  for (auto row = rows.begin(); row != rows.end();) {
    const auto end = std::ranges::upper_bound(row, rows.end(), *row);
    // Squares reward gathering: four words in one row count 16, in two rows of two only 8.
    sum += (end - row) * (end - row);
    row = end;
  }
  return sum;
}

double slope_of_rows(std::span<const LETTER> letters, double around, double reach) {
  constexpr double kStep = 0.0005;
  const std::vector<Point> words = word_starts(letters);
  double best = around;
  long most = common_rows(words, around);
  most += most / 10;  // chance finds a little more elsewhere
  // The half step keeps rounding from losing the last distance.
  for (double distance = kStep; distance < reach + kStep / 2; distance += kStep) {
    for (const double slope : {around + distance, around - distance}) {
      const long rows = common_rows(words, slope);
      // Distances grow, so on a tie the slope nearer the start stays.
      if (rows > most) most = rows, best = slope;
    }
  }
  return best;
}

}  // namespace

tagRECT cell_on_page(const CZone& table_zone, const tagRECT& cell) {
  const tagRECT bounds = table_zone.bounding_rect();
  // Cells are told from the zone's top left corner on the levelled table; without a table the
  // slope is 0 and they are only shifted.
  const Slant slant{table_zone.table ? table_zone.table->slope : 0, to_box(bounds).centre()};
  return to_rect(slant.put_back(
      to_box({bounds.left + cell.left, bounds.top + cell.top, bounds.left + cell.right, bounds.top + cell.bottom})));
}

Slant slant_of(std::span<const LETTER> letters) {
  constexpr std::size_t kFewestLines = 3;
  constexpr double kNearLines = 0.003, kAnywhere = 0.03;
  I2BOX print;
  for (const LETTER& letter : letters) {
    if (!letter.is_space()) print |= letter.box();
  }
  if (print.is_empty()) return {};
  const std::vector<double> slopes = slopes_of_lines(letters);
  // With fewer than three long lines the search starts from level and reaches ten times as far.
  const double slope = slopes.size() < kFewestLines ? slope_of_rows(letters, 0, kAnywhere)
                                                    : slope_of_rows(letters, ranked_value(slopes), kNearLines);
  return {slope, print.centre()};
}

}  // namespace tevk
