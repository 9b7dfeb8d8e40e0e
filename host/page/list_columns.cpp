/*
 * Finds lists printed side by side and gives the box of each from left to right, or nothing.
 * Possible gutters come from parts whose left sides line up. For each gutter the parts beside it
 * are gathered into rows on both sides; both must look like lists, with headings that set them
 * apart from one wide table. The part to the right is then searched again for further gutters.
 */
#include "host/page/list_columns.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <ranges>

#include "host/base/statistics.h"

namespace tevk {
namespace {

/// What stands on one height, on one side of a gutter.
struct Row {
  // Height of its first part, with the skew taken out.
  int y;
  int left;
  // The part that begins furthest right, a price or page number in a list.
  I2BOX last;  // of its parts
  int parts = 1;
  int step = INT_MAX;  // from the row above
};

std::vector<Row> rows_of(std::vector<I2BOX> side, double skew, double x_height) {
  // With a skew of 0.01, a part that begins at 500 is moved up by 5 pixels.
  const auto place = [skew](const I2BOX& part) { return part.centre().y - static_cast<int>(skew * part.left); };
  std::ranges::sort(side, {}, place);
  std::vector<Row> rows;
  for (const I2BOX& part : side) {
    // Measured from the first part of the row, so a row can't creep downwards: with an x-height of
    // 20, parts at 100 and 115 share a row, and one at 125 begins the next.
    const int step = rows.empty() ? INT_MAX : place(part) - rows.back().y;
    if (step < x_height) {
      Row& row = rows.back();
      row.left = std::min<int>(row.left, part.left);
      if (part.left > row.last.left) row.last = part;
      ++row.parts;
    } else {
      rows.push_back({.y = place(part), .left = part.left, .last = part, .step = step});
    }
  }
  return rows;
}

/// Whether rows hold names, which begin below each other, with something behind them, as prices or pages.
bool is_list(const std::vector<Row>& rows, double x_height) {
  constexpr int kFewestEntries = 5;
  std::vector<int> lefts;
  for (const Row& row : rows) {
    if (row.parts > 1) lefts.push_back(row.left);
  }
  // Rows of several parts must number at least five and a third of all: 15 rows need five, 16 need
  // six.
  if (lefts.size() < kFewestEntries || 3 * lefts.size() < rows.size()) return false;
  const int usual = ranked_value(lefts);
  const auto aligned = std::ranges::count_if(lefts, [=](int left) { return 2 * std::abs(left - usual) <= x_height; });
  // Three quarters of them must begin within half an x-height of the usual left side, six of eight
  // for example.
  return 4 * aligned >= 3 * std::ssize(lefts);
}

/// Headings of a list, below more white than usual, that have text beside them on the other side: the rows of a table
/// go through.
int headings_beside(const std::vector<Row>& list, const std::vector<Row>& other_side) {
  // With a usual step of 40, a heading has a step of more than 50 above it and a row less than 38
  // away on the other side.
  constexpr double kMoreWhite = 1.25, kBeside = 0.95;  // usual steps
  std::vector<int> steps, last_parts;
  // The first row has no step. Its INT_MAX would distort the usual one, yet lets that row pass as
  // a heading.
  for (const Row& row : list | std::views::drop(1)) steps.push_back(row.step);
  for (const Row& row : list) {
    if (row.parts > 1) last_parts.push_back(row.last.left);
  }
  // The lists must have passed is_list, which ensures that there are steps and last parts to rank.
  const double usual = ranked_value(steps);
  const int prices = ranked_value(last_parts);
  return static_cast<int>(std::ranges::count_if(list, [&](const Row& row) {
    const auto is_beside = [&](const Row& other) { return std::abs(other.y - row.y) < kBeside * usual; };
    return row.parts == 1 && row.last.centre().x < prices && row.step > kMoreWhite * usual &&
           std::ranges::any_of(other_side, is_beside);
  }));
}

I2BOX box_of(std::span<const I2BOX> parts) {
  I2BOX box;
  for (const I2BOX& part : parts) box |= part;
  return box;
}

}  // namespace

std::vector<int> aligned_sides(std::span<const I2BOX> parts, double x_height) {
  constexpr std::size_t kFewestAligned = 5;
  std::vector<int> lefts, sides;
  for (const I2BOX& part : parts) lefts.push_back(part.left);
  std::ranges::sort(lefts);
  for (std::size_t i = 0; i + kFewestAligned <= lefts.size(); ++i) {
    // Looks at five neighbours in sorted order: 100, 102, 103, 104 and 106 span 6 pixels, which is
    // within half an x-height of 20, so the gutter lies at 100 - 5 = 95. Equal left sides are
    // tried once.
    if (lefts[i + kFewestAligned - 1] - lefts[i] > x_height / 2 || (i > 0 && lefts[i] == lefts[i - 1])) continue;
    sides.push_back(lefts[i] - static_cast<int>(x_height / 4));
  }
  return sides;
}

std::vector<I2BOX> sorted_by_height(std::span<const I2BOX> parts) {
  std::vector<I2BOX> sorted(parts.begin(), parts.end());
  std::ranges::sort(sorted, {}, [](const I2BOX& part) { return part.centre().y; });
  return sorted;
}

// Parts that cross the gutter cut the page into bands, and the band with the most other parts
// wins. The parts must come sorted by height, as both searches below rely on it.
RowRange rows_beside(std::span<const I2BOX> parts_by_height, int gutter) {
  // The two extremes stand for crossing parts above and below the page, so the outer bands count
  // too.
  std::vector<int> crossing{INT_MIN}, rows;
  for (const I2BOX& part : parts_by_height) {
    (part.left < gutter && part.right > gutter ? crossing : rows).push_back(part.centre().y);
  }
  crossing.push_back(INT_MAX);
  RowRange range{};
  std::ptrdiff_t most = 0;
  for (std::size_t i = 1; i < crossing.size(); ++i) {
    // Crossing parts at 100 and 500 with others at 50, 200, 300, 400 and 600 give counts of 1, 3
    // and 1, so the range is 100 to 500. Parts level with a crossing one are not counted.
    const auto count = std::ranges::lower_bound(rows, crossing[i]) - std::ranges::upper_bound(rows, crossing[i - 1]);
    if (count > most) most = count, range = {crossing[i - 1], crossing[i]};
  }
  return range;
}

std::vector<I2BOX> columns_of_lists(std::span<const I2BOX> parts, double skew, double x_height) {
  constexpr int kFewestHeadings = 2;
  constexpr std::size_t kMostParts = 1000;  // more are specks, or a long table
  if (parts.size() > kMostParts) return {};
  const std::vector<I2BOX> by_height = sorted_by_height(parts);
  for (const int gutter : aligned_sides(parts, x_height)) {
    const RowRange range = rows_beside(by_height, gutter);
    std::vector<I2BOX> left, right;
    for (const I2BOX& part : parts) {
      if (range.holds(part)) (part.right < gutter ? left : right).push_back(part);
    }
    const std::vector<Row> on_left = rows_of(left, skew, x_height), on_right = rows_of(right, skew, x_height);
    if (!is_list(on_left, x_height) || !is_list(on_right, x_height)) continue;
    // Two headings in one list will do, as will one in each.
    const int headings = headings_beside(on_left, on_right) + headings_beside(on_right, on_left);
    if (headings < kFewestHeadings) continue;
    // The left list holds parts of its own, so the right side is smaller than the input and the
    // recursion ends. If no further gutter is found there, the right side is one column.
    std::vector<I2BOX> columns = columns_of_lists(right, skew, x_height);
    if (columns.empty()) columns.push_back(box_of(right));
    columns.insert(columns.begin(), box_of(left));
    return columns;
  }
  return {};
}

}  // namespace tevk
