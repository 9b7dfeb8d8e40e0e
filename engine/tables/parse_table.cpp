/*
 * Turns a ruled area into a table of cells, or finds that it is none. The work runs in a fixed
 * order on one TableDraft: outer entries, rows of text, places of rules, then either parting by
 * text or the search for lost level rules. grid_of starts from the fields between neighbouring
 * places and joins those without a wall, and cells_of gives the joined cells their borders.
 * parse_table adds checks before and after this that parse_told_table leaves out.
 */
#include "engine/tables/parse_table.h"

#include <algorithm>

#include "engine/tables/outer_entries.h"
#include "engine/tables/rule_places.h"
#include "engine/tables/table_grid.h"
#include "engine/tables/table_proof.h"
#include "engine/tables/text_places.h"

namespace tevk {
namespace {

/// Rows of text in a part of the table, by their baselines.
auto rows_within(const TableDraft& table, int top, int bottom) {
  return std::ranges::subrange(
      std::ranges::partition_point(table.rows, [=](const TextRow& row) { return row.baseline <= top; }),
      std::ranges::partition_point(table.rows, [=](const TextRow& row) { return row.baseline <= bottom; }));
}

/// Whether entries stand on both sides of a place where a rule may be lost, and none across it.
bool has_entries_beside(const TableDraft& table, int x, const tagRECT& fields) {
  bool has_before = false, has_behind = false;
  for (const TextRow& row : rows_within(table, fields.top, fields.bottom)) {
    // The entries on the two sides may come from different rows, but one row across the place is
    // enough for a no.
    if (row.crosses(x, table.letter_height / 3)) return false;
    for (const TextSpan& span : row.spans) {
      const int middle = (span.left + span.right) / 2;
      has_before |= middle > fields.left && middle < x;
      has_behind |= middle > x && middle < fields.right;
    }
  }
  return has_before && has_behind;
}

/// Whether two numbers stand on the two sides of a place, though no further apart than words.
bool has_numbers_beside(const TextRow& row, int x) {
  constexpr int kEdge = 2;  // pixels: letters lie in the cell that has their middle
  const TextWord* before = nullptr;
  for (const TextPiece* piece : row.pieces) {
    for (const TextWord& word : piece->words) {
      // The first two neighbouring words with the place between them decide. At x 100, words that
      // end at 98 and begin at 103 give true if both have digits.
      if (before && before->right <= x + kEdge && word.left >= x - kEdge) return before->has_digit && word.has_digit;
      before = &word;
    }
  }
  return false;
}

// Numbers in two columns may stand so close that their row seems to cross the place; such a row
// does not count.
bool is_crossed(const TableDraft& table, int x, int top, int bottom) {
  const int reach = table.letter_height / 3;
  return std::ranges::any_of(rows_within(table, top, bottom),
                             [&](const TextRow& row) { return row.crosses(x, reach) && !has_numbers_beside(row, x); });
}

/// Fields without a wall between them become one cell.
TableGrid grid_of(const TableDraft& table) {
  TableGrid grid(table.xs, table.ys);
  const RuleLines& rules = table.whole.rules;
  for (int row = 0; row < grid.rows(); ++row) {
    const int top = grid.y(row), bottom = grid.y(row + 1);
    for (int column = 0; column < grid.columns(); ++column) {
      const GridCell field{row, column, row + 1, column + 1};
      const int left = grid.x(column), right = grid.x(column + 1);
      if (column + 1 < grid.columns()) {
        // Where text parts the table, a side without a rule holds unless text crosses it. In a
        // grid it needs entries on both sides, or else the fields are merged.
        const bool has_wall =
            is_covered(rules.uprights, right, top, bottom, table.near) ||
            (table.is_parted_by_text ? !is_crossed(table, right, top, bottom)
                                     : has_entries_beside(table, right, {left, top, grid.x(column + 2), bottom}));
        if (!has_wall) grid.join(field, {row, column + 1, row + 1, column + 2});
      }
      if (row + 1 < grid.rows()) {
        // Rows parted by text stay apart. In a grid a part of a level rule is enough, while an
        // upright has to cover more than half.
        const bool has_wall = table.is_parted_by_text || is_touched(rules.levels, bottom, left, right, table.near);
        if (!has_wall) grid.join(field, {row + 1, column, row + 2, column + 1});
      }
    }
  }
  return grid;
}

CTable cells_of(const TableDraft& table, const TableGrid& grid) {
  CTable result;
  // Borders come from `area`: rules that were lengthened or added in `whole` part cells, but are
  // not drawn on the page.
  const RuleLines& rules = table.area.rules;
  const auto style = [&](const std::vector<RuleLine>& sides, int place, int from, int to) {
    return is_covered(sides, place, from, to, table.near) ? SideStyle::Single : SideStyle::None;
  };
  for (const GridCell& cell : grid.cells()) {
    const int left = grid.x(cell.column), right = grid.x(cell.end_column);
    const int top = grid.y(cell.row), bottom = grid.y(cell.end_row);
    CELL_INFO info;
    info.rect = {left - grid.x(0), top - grid.y(0), right - grid.x(0), bottom - grid.y(0)};
    info.side_styles = {style(rules.uprights, left, top, bottom), style(rules.levels, top, left, right),
                        style(rules.uprights, right, top, bottom), style(rules.levels, bottom, left, right)};
    result.cells.push_back(info);
    // Whoever looks for underlines and leaders passes over the rules between cells.
    if (info.side_styles[kTop] != SideStyle::None && cell.row > 0) {
      result.h_splitters.push_back({info.rect.top, info.rect.left, info.rect.right});
    }
    if (info.side_styles[kLeft] != SideStyle::None && cell.column > 0) {
      result.v_splitters.push_back({info.rect.left, info.rect.top, info.rect.bottom});
    }
  }
  return result;
}

// `is_told` skips the proof by is_table; the other grounds for returning nothing hold either way.
std::optional<FoundTable> parse(const RuledArea& area, const std::vector<TextPiece>& pieces, int letter_height,
                                bool is_told) {
  constexpr std::size_t kMostFields = 4000;  // more are graph paper or hatching
  TableDraft table{.area = area,
                   .whole = with_outer_entries(area, pieces, letter_height),
                   .letter_height = letter_height,
                   .near = same_place(letter_height)};
  table.rows = rows_of_words(pieces, table.whole.box);
  if (table.rows.empty()) return {};
  place_rules(table);
  if (table.xs.size() < 2 || table.ys.size() < 2) return {};
  table.is_parted_by_text = !area.is_grid() || has_rows_between_rules(table);
  table.is_parted_by_text ? part_by_text(table) : add_lost_rules(table);
  // Counts places, which are one more than the rows or columns: 41 by 100 make 4100 and are
  // refused before a grid is built.
  if (table.xs.size() * table.ys.size() > kMostFields) return {};

  const TableGrid grid = grid_of(table);
  if (!is_told && !is_table(table, grid)) return {};
  // The box has page coordinates, while the cells count from its top left corner.
  return FoundTable{.box = to_box({grid.x(0), grid.y(0), grid.x(grid.columns()), grid.y(grid.rows())}),
                    .rows = grid.rows(),
                    .columns = grid.columns(),
                    .filled = count_filled_cells(table, grid),
                    .table = cells_of(table, grid)};
}

}  // namespace

std::optional<FoundTable> parse_table(const RuledArea& area, const std::vector<TextPiece>& pieces, int letter_height) {
  if (is_chart_or_paper(area, pieces, letter_height)) return {};
  return parse(area, pieces, letter_height, false);
}

std::optional<FoundTable> parse_told_table(const RuledArea& area, const std::vector<TextPiece>& pieces,
                                           int letter_height) {
  return parse(area, pieces, letter_height, true);
}

}  // namespace tevk
