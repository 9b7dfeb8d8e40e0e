#include "tools/tevk/text/table_columns.h"

#include <algorithm>
#include <cstdlib>

#include "host/base/geometry.h"
#include "tools/tevk/text/printed_cells.h"
#include "tools/tevk/text/table_rows.h"

namespace tevk {
namespace {

I2BOX box_of(PrintedZone zone) {
  I2BOX box;
  for (const PrintedLine& line : zone) {
    box |= I2BOX(line.left, line.baseline - line.letter_height, line.right, line.baseline);
  }
  return box;
}

bool share_height(PrintedZone a, PrintedZone b) {
  return a.front().baseline - a.front().letter_height < b.back().baseline &&
         b.front().baseline - b.front().letter_height < a.back().baseline;
}

bool are_aligned(PrintedZone a, PrintedZone b) {
  const I2BOX box_a = box_of(a), box_b = box_of(b);
  const int near = a.front().letter_width;
  return std::abs(box_a.left - box_b.left) <= near || std::abs(box_a.right - box_b.right) <= near;
}

bool has_numbers(PrintedZone zone) {
  int letters = 0, digits = 0;
  for (const PrintedLine& line : zone) letters += line.letter_count, digits += line.digit_count;
  return 2 * digits > letters;
}

bool is_column_of_labels(PrintedZone zone) {
  constexpr std::size_t kFewest = 3;
  constexpr int kLongest = 16;  // letters
  const auto is_label = [](const PrintedLine& line) { return line.letter_count <= kLongest; };
  return zone.size() >= kFewest && !has_numbers(zone) && std::ranges::all_of(zone, is_label);
}

/// Whether a zone is a column of a text: many lines, which end near its right side.
bool is_running_text(PrintedZone zone) {
  constexpr std::size_t kFewestLines = 8;
  constexpr int kFewestLetters = 16;  // in a line, without digits and dots
  if (zone.size() < kFewestLines) return false;
  const int left = std::ranges::min(zone, {}, &PrintedLine::left).left;
  const int right = std::ranges::max(zone, {}, &PrintedLine::right).right;
  const int nearly_full = right - (right - left) / 8;
  int full = 0, letters = 0;
  for (const PrintedLine& line : zone) {
    full += line.right >= nearly_full;
    letters += line.letter_count - line.digit_count - line.dot_count;
  }
  const int lines = static_cast<int>(zone.size());
  return letters >= kFewestLetters * lines && 3 * full >= 2 * lines;
}

/// A chance match of rows makes no table. What goes on below a column or fills a gap needs less.
int fewest_rows(std::span<const PrintedZone> table, PrintedZone column, PrintedZone zone) {
  const auto goes_on_below = [zone](PrintedZone above) { return are_aligned(above, zone); };
  const bool has_label = is_column_of_labels(column) && column.front().left < zone.front().left;
  const bool is_in_table = has_rows(column) || has_label || (table.size() > 1 && has_numbers(column));
  if (is_in_table && has_numbers(zone)) return 1;
  if (is_numbering(column) || (table.size() > 1 && std::ranges::any_of(table, goes_on_below))) return 1;
  I2BOX whole;
  for (const PrintedZone part : table) whole |= box_of(part);
  if (table.size() > 1 && whole.contains(box_of(zone))) return 1;
  return box_of(column).overlaps(box_of(zone)) ? 2 : 3;
}

}  // namespace

/// The rows of one column where there are some of another: how many have something of that beside them, and what is in
/// them.
struct TableFinder::SharedRows {
  int rows = 0;
  int matched = 0;
  int parted = 0;  // by something between them
  int letters = 0;
  int digits = 0;
  int lefts = 0;  // of all rows together
  bool begins_matched = false;

  SharedRows(PrintedZone zone, PrintedZone other, const TableFinder& finder) {
    const int margin = other.front().letter_height / 2;
    const PrintedLine* last = nullptr;
    for (const PrintedLine& line : zone) {
      if (line.baseline < other.front().baseline - margin || line.baseline > other.back().baseline + margin) continue;
      letters += line.letter_count - line.dot_count;
      digits += line.digit_count;
      if (last && are_in_row(*last, line)) continue;
      last = &line;
      ++rows;
      lefts += line.left;
      bool is_matched = false, is_parted = false;
      for (const PrintedLine& beside : other) {
        if (!are_in_row(line, beside)) continue;
        (finder.has_text_between(line, beside) ? is_parted : is_matched) = true;
      }
      matched += is_matched;
      parted += is_parted && !is_matched;
      begins_matched |= is_matched && &line == &zone.front();
    }
  }
  int left() const { return lefts / std::max(1, rows); }
  int letters_in_row() const { return letters / std::max(1, rows); }
  bool has_numbers() const { return 3 * digits >= letters; }
};

TableFinder::TableFinder(std::span<const PrintedLine> lines, std::span<const RLINE> rules) : rules_(rules) {
  for (const PrintedLine& line : lines) lines_.push_back(&line);
  std::ranges::stable_sort(lines_, {}, &PrintedLine::baseline);
}

/// For lines of one row.
bool TableFinder::has_text_between(const PrintedLine& a, const PrintedLine& b) const {
  const int from = std::min(a.right, b.right), to = std::max(a.left, b.left), reach = a.letter_height / 2;
  const auto first = std::ranges::lower_bound(lines_, a.baseline - reach, {}, &PrintedLine::baseline);
  const auto last = std::ranges::upper_bound(lines_, a.baseline + reach, {}, &PrintedLine::baseline);
  return std::any_of(first, last, [=](const PrintedLine* line) {
    return line->left >= from && line->right <= to && line->letter_count > 0;
  });
}

/// Whether an upright rule stands between two places where both zones are.
bool TableFinder::is_rule_between(int left, int right, PrintedZone a, PrintedZone b) const {
  const int from = std::max(a.front().baseline, b.front().baseline);
  const int to = std::min(a.back().baseline, b.back().baseline);
  return std::ranges::any_of(rules_, [=](const RLINE& rule) {
    const int x = (rule.x1 + rule.x2) / 2;
    return rule.is_vertical() && left <= x && x <= right && std::min<int>(rule.y1, rule.y2) <= to &&
           from <= std::max<int>(rule.y1, rule.y2);
  });
}

/// Numbers or labels beside something else, row for row. Columns of a text may have common rows as well.
bool TableFinder::are_columns(PrintedZone a, PrintedZone b, int least_rows) const {
  constexpr int kShortLabel = 16, kLongText = 30;  // letters in a row
  const SharedRows in_a(a, b, *this), in_b(b, a, *this);
  const bool a_has_fewer = in_a.rows <= in_b.rows;
  const SharedRows &fewer = a_has_fewer ? in_a : in_b, &more = a_has_fewer ? in_b : in_a;
  if (fewer.matched < least_rows) return false;
  // Page numbers of a list stand beside nothing else, though some may lie too high on a page that isn't flat.
  const double least_share = has_numbers(a) != has_numbers(b) ? 2.0 / 3 : 0.8;
  if (fewer.matched < least_share * (fewer.rows - fewer.parted)) return false;

  const bool a_is_left = in_a.left() < in_b.left();
  const SharedRows &left = a_is_left ? in_a : in_b, &right = a_is_left ? in_b : in_a;
  if (left.letters_in_row() > kLongText || is_running_text(a_is_left ? a : b)) return false;
  if (right.letters_in_row() > kLongText) {
    // It may have a label or a number for its first line or for most, but not for one now and then.
    return left.letters_in_row() < kShortLabel && (right.begins_matched || 2 * more.matched >= more.rows);
  }
  if (is_rule_between(left.left(), right.left(), a, b)) return right.has_numbers();
  const bool has_labels = left.letters_in_row() < kShortLabel && 3 * left.letters_in_row() < 2 * right.letters_in_row();
  return least_rows == 1 || has_labels || left.has_numbers() || right.has_numbers();
}

/// Whether a number stands behind a line of the table, and nearer to it than to what follows.
bool TableFinder::ends_row(const PrintedLine& number, std::span<const PrintedZone> table) const {
  const PrintedLine *before = nullptr, *behind = nullptr;
  const int reach = number.letter_height / 2;
  const auto first = std::ranges::lower_bound(lines_, number.baseline - reach, {}, &PrintedLine::baseline);
  const auto last = std::ranges::upper_bound(lines_, number.baseline + reach, {}, &PrintedLine::baseline);
  for (const PrintedLine* line : std::span(first, last)) {
    if (line->letter_count == 0) continue;
    if (line->right <= number.left && (!before || line->right > before->right)) before = line;
    if (line->left >= number.right && (!behind || line->left < behind->left)) behind = line;
  }
  if (!before || (behind && behind->left - number.right < number.left - before->right)) return false;
  return std::ranges::any_of(table, [before](PrintedZone column) { return column.front().zone == before->zone; });
}

std::vector<PrintedZone> TableFinder::take_table(std::vector<PrintedZone>& zones) const {
  const auto is_found_table = [](PrintedZone zone) { return zone.front().is_in_cell; };
  // Such a document tells its tables, too. Forms have paragraphs of one line in their cells.
  const auto is_paragraph = [](PrintedZone zone) {
    return zone.front().is_on_side || (zone.front().is_told && zone.size() > 1);
  };
  const std::span before_table(zones.begin(), std::ranges::find_if(zones, is_found_table));
  const auto rest = zones.begin() + std::max<std::size_t>(count_cells(before_table), 1);
  std::vector<PrintedZone> table(zones.begin(), rest);
  zones.erase(zones.begin(), rest);
  if (is_found_table(table.front()) || is_paragraph(table.front())) return table;
  const auto belongs = [&](PrintedZone zone) {
    if (is_found_table(zone) || is_paragraph(zone)) return false;
    if (zone.size() == 1 && zone.front().is_number_cell && ends_row(zone.front(), table)) return true;
    return std::ranges::any_of(table, [&](PrintedZone column) {
      return share_height(column, zone) && are_columns(column, zone, fewest_rows(table, column, zone));
    });
  };
  // Zones that were passed over may belong to columns that were found later.
  for (std::size_t before = 0; before < table.size();) {
    before = table.size();
    std::erase_if(zones, [&](PrintedZone zone) {
      if (!belongs(zone)) return false;
      table.push_back(zone);
      return true;
    });
  }
  return table;
}

}  // namespace tevk
