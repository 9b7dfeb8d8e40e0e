#include "engine/tables/table_proof.h"

#include <array>
#include <cstdlib>

#include "host/base/statistics.h"

namespace tevk {
namespace {

/// Whether numbers that fall by equal steps stand between two places, one in a row.
bool has_axis(const std::vector<TextRow>& rows, int left, int right) {
  constexpr int kFewest = 4;
  std::vector<int> numbers;
  for (const TextRow& row : rows) {
    const auto is_there = [=](const TextPiece* piece) { return piece->middle() >= left && piece->middle() < right; };
    const auto piece = std::ranges::find_if(row.pieces, is_there);
    if (std::ranges::count_if(row.pieces, is_there) == 1 && (*piece)->value) numbers.push_back(*(*piece)->value);
  }
  const int count = static_cast<int>(numbers.size());
  int equal_steps = 0;
  for (int i = 2; i < count; ++i) {
    const int step = numbers[i - 1] - numbers[i];
    equal_steps += step > 1 && numbers[i - 2] - numbers[i - 1] == step;
  }
  return count >= kFewest && 2 * equal_steps >= count - 2;
}

/// What stands in the cells and columns of a grid.
struct Filling {
  struct Cell {
    int letters = 0;
    int lines = 0;
  };
  struct Column {
    int entries = 0;
    int numbers = 0;
  };

  Filling(const TableDraft& table, const TableGrid& grid) : columns(grid.columns()) {
    std::vector<Cell> fields(grid.rows() * grid.columns());  // each cell counts in its first one
    std::vector<const TextRow*> last_row(fields.size());
    const auto place_in = [](auto side, int count, int place) {
      int i = 0;
      while (i < count && side(i + 1) <= place) ++i;
      return place >= side(0) && i < count ? i : -1;
    };
    for (const TextRow& row : table.rows) {
      for (const TextPiece* piece : row.pieces) {
        const int at_row = place_in([&](int i) { return grid.y(i); }, grid.rows(), piece->box.centre().y);
        const int at_column = place_in([&](int i) { return grid.x(i); }, grid.columns(), piece->middle());
        if (at_row < 0 || at_column < 0) continue;
        const GridCell& cell = grid.cell_of(at_row, at_column);
        const int field = cell.row * grid.columns() + cell.column;
        fields[field].lines += last_row[field] != &row;
        last_row[field] = &row;
        fields[field].letters += piece->letters;
        ++columns[cell.column].entries;
        columns[cell.column].numbers += piece->is_number();
      }
    }
    std::vector<bool> rows_used(grid.rows()), columns_used(grid.columns());
    for (const GridCell& cell : grid.cells()) {
      cells.push_back(fields[cell.row * grid.columns() + cell.column]);
      if (cells.back().letters > 0) rows_used[cell.row] = columns_used[cell.column] = true;
    }
    used_rows = static_cast<int>(std::ranges::count(rows_used, true));
    used_columns = static_cast<int>(std::ranges::count(columns_used, true));
  }

  int filled_cells() const {
    return static_cast<int>(std::ranges::count_if(cells, [](const Cell& cell) { return cell.letters > 0; }));
  }
  int letters() const {
    int count = 0;
    for (const Cell& cell : cells) count += cell.letters;
    return count;
  }
  /// In cells with paragraphs.
  int letters_of_text() const {
    constexpr int kFewestLines = 8;
    int count = 0;
    for (const Cell& cell : cells) count += cell.lines >= kFewestLines ? cell.letters : 0;
    return count;
  }
  /// The first column may hold the numbers of the rows.
  bool has_column_of_numbers() const {
    constexpr int kFewest = 3;
    return std::any_of(columns.begin() + 1, columns.end(), [](const Column& column) {
      return column.numbers >= kFewest && 2 * column.numbers >= column.entries;
    });
  }

  std::vector<Cell> cells;
  std::vector<Column> columns;
  int used_rows;
  int used_columns;
};

/// Whether most lines of a column hold words up to its right side, as in a text.
bool is_running_text(const std::vector<TextRow>& rows, int left, int right, int letter_height) {
  constexpr int kFewestLines = 8, kNarrowest = 10;       // letter heights
  constexpr int kFewestLetters = 16, kManyLetters = 24;  // in a line, without digits
  int letters = 0, begin = right, end = 0;
  std::vector<int> ends;
  for (const TextRow& row : rows) {
    int row_end = 0;
    for (const TextPiece* piece : row.pieces) {
      if (piece->middle() < left || piece->middle() >= right) continue;
      letters += piece->letters - piece->digits;
      begin = std::min<int>(begin, piece->box.left);
      row_end = std::max<int>(row_end, piece->box.right);
    }
    if (row_end == 0) continue;
    ends.push_back(row_end);
    end = std::max(end, row_end);
  }
  const int lines = static_cast<int>(ends.size());
  if (lines < kFewestLines || end - begin <= kNarrowest * letter_height) return false;
  const int nearly_full = end - (end - begin) / 8;
  const auto full = std::ranges::count_if(ends, [=](int row_end) { return row_end >= nearly_full; });
  return letters >= kManyLetters * lines || (letters >= kFewestLetters * lines && 2 * full >= lines);
}

/// Whether rows end with page numbers, as in a list of contents or an index. Its dots may be lost.
bool is_list_of_contents(const std::vector<TextRow>& rows, int columns) {
  constexpr int kFewest = 5;
  int numbers = 0, rising = 0, last = 0;
  for (const TextRow& row : rows) {
    const std::optional<int> number = row.pieces.back()->value;
    if (!number) continue;
    ++numbers;
    rising += *number >= last;
    last = *number;
  }
  if (3 * numbers < 2 * static_cast<int>(rows.size())) return false;
  return columns == 2 ? 10 * rising >= 8 * numbers : numbers >= kFewest && 10 * rising >= 9 * numbers;
}

bool has_dots_to_numbers(const std::vector<TextRow>& rows) {
  constexpr int kFewest = 5;
  const auto dotted = std::ranges::count_if(rows, [](const TextRow& row) {
    int dots = 0;
    for (const TextPiece* piece : row.pieces) dots += piece->leader_dots;
    return dots >= kFewest;
  });
  return 2 * dotted >= std::ssize(rows);
}

/// Top and bottom, or left and right.
bool is_closed_by_rules(const TableDraft& table) {
  const I2BOX& box = table.area.box;
  const auto are_ruled = [&](const std::vector<RuleLine>& rules, const std::vector<int>& places, int from, int to) {
    return places.size() >= 2 && is_covered(rules, places.front(), from, to, table.near) &&
           is_covered(rules, places.back(), from, to, table.near);
  };
  return are_ruled(table.area.rules.levels, table.rule_ys, box.left, box.right) ||
         are_ruled(table.area.rules.uprights, table.rule_xs, box.top, box.bottom);
}

/// At most two, without rules between columns. Lines to write on may stand in them. A rule below the first rows parts
/// the heads of columns from their entries.
bool is_stack_of_boxes(const TableDraft& table) {
  constexpr int kMostHeads = 2;
  const I2BOX& box = table.area.box;
  const auto places_across = [&](const std::vector<RuleLine>& rules, std::vector<int> places, int from, int to) {
    std::erase_if(places, [&](int place) { return !is_covered(rules, place, from, to, table.near); });
    return places;
  };
  const std::vector<int> levels = places_across(table.area.rules.levels, table.rule_ys, box.left, box.right);
  if (places_across(table.area.rules.uprights, table.rule_xs, box.top, box.bottom).size() > 2) return false;
  if (levels.size() < 3) return true;
  const auto is_head = [&](const TextRow& row) { return row.pieces.front()->box.centre().y < levels[1]; };
  return levels.size() == 3 && std::ranges::count_if(table.rows, is_head) > kMostHeads;
}

/// How many entries of a column share a side or the middle with most others there.
int count_aligned(const std::vector<TextRow>& rows, int left, int right, int near) {
  std::array<std::vector<int>, 3> places;
  for (const TextRow& row : rows) {
    for (const TextPiece* piece : row.pieces) {
      if (piece->middle() < left || piece->middle() >= right) continue;
      places[0].push_back(piece->box.left);
      places[1].push_back(piece->box.right);
      places[2].push_back(piece->middle());
    }
  }
  if (places[0].size() < 2) return 0;
  long most = 0;
  for (const std::vector<int>& side : places) {
    const int usual = ranked_value(side);
    most = std::max<long>(most, std::ranges::count_if(side, [=](int x) { return std::abs(x - usual) <= near; }));
  }
  return static_cast<int>(most);
}

/// Whether most gaps are much wider than they need be. Words of a program listing may stand below each other, too.
bool has_wide_gaps(const std::vector<TextRow>& rows) {
  int gaps = 0, wide = 0;
  for (const TextRow& row : rows) {
    for (std::size_t i = 1; i < row.pieces.size(); ++i) {
      ++gaps;
      wide += row.pieces[i]->box.left - row.pieces[i - 1]->box.right > 2 * row.pieces[i]->wide_gap;
    }
  }
  return 2 * wide >= gaps;
}

/// Text in two or three columns looks the same as a table of words: these need more.
bool is_table_of_words(const TableDraft& table, const TableGrid& grid, const Filling& filling) {
  constexpr int kFewestColumns = 4, kFewestRows = 4, kLongest = 16;  // letters, in the mean
  if (filling.used_columns < kFewestColumns || std::ssize(table.rows) < kFewestRows) return false;
  int aligned = 0, entries = 0;
  for (int column = 0; column < grid.columns(); ++column) {
    aligned += count_aligned(table.rows, grid.x(column), grid.x(column + 1), std::max(4, table.letter_height / 3));
    entries += filling.columns[column].entries;
  }
  return 5 * aligned >= 4 * entries && filling.letters() <= kLongest * entries && has_wide_gaps(table.rows);
}

/// Whether rows begin with a label and an entry in each column, and these end at different heights, with nothing below
/// the label. Columns of a text go on without regard to each other.
bool begins_rows_together(const TableDraft& table, const TableGrid& grid) {
  constexpr int kFewestColumns = 3, kFewestRows = 5;
  constexpr int kLongestLabel = 16;  // letters
  if (grid.columns() < kFewestColumns) return false;
  int begun = 0, whole = 0, others = 0, short_of_entries = 0;
  for (const TextRow& row : table.rows) {
    const TextPiece& first = *row.pieces.front();
    const bool is_whole = std::ssize(row.pieces) == grid.columns();
    if (first.middle() < grid.x(1)) {
      if (first.letters > kLongestLabel) return false;
      ++begun;
      whole += is_whole;
    } else {
      ++others;
      short_of_entries += std::ssize(row.pieces) < grid.columns() - 1;
    }
  }
  return begun >= kFewestRows && 10 * whole >= 9 * begun && 3 * others >= begun && 3 * short_of_entries >= others;
}

/// For what no rules tell.
bool has_rows_of_table(const TableDraft& table, const TableGrid& grid, const Filling& filling) {
  constexpr int kFewestWide = 3;
  const auto rows = std::ssize(table.rows);
  const auto wide = std::ranges::count_if(table.rows, &TextRow::is_wide);
  if (wide < kFewestWide || 5 * wide < 2 * rows || grid.columns() > 2 * grid.rows()) return false;
  if (2 * std::ranges::count_if(table.rows, &TextRow::is_formula) >= rows) return false;
  if (is_list_of_contents(table.rows, filling.used_columns)) return false;
  return filling.has_column_of_numbers() || begins_rows_together(table, grid) ||
         (5 * wide >= 3 * rows && is_table_of_words(table, grid, filling));
}

/// Rules of writing paper run on where no text is. Those of a table end with it.
bool reaches_past_text(const TableDraft& table) {
  constexpr int kFurthest = 5;  // letter heights
  I2BOX text;
  for (const TextRow& row : table.rows) {
    for (const TextPiece* piece : row.pieces) text |= piece->box;
  }
  return std::min(text.left - table.area.box.left, table.area.box.right - text.right) > kFurthest * table.letter_height;
}

/// Whether a text that takes no notice of what stands beside it fills the first column.
bool begins_with_text(const TableDraft& table, const TableGrid& grid) {
  if (!is_running_text(table.rows, grid.x(0), grid.x(1), table.letter_height)) return false;
  int lines = 0, alone = 0;
  for (const TextRow& row : table.rows) {
    lines += row.pieces.front()->middle() < grid.x(1);
    alone += row.pieces.back()->middle() < grid.x(1);
  }
  return 2 * alone >= lines;
}

bool has_text_in_columns(const TableDraft& table, const TableGrid& grid) {
  if (begins_rows_together(table, grid)) return false;
  if (begins_with_text(table, grid)) return true;
  int count = 0;
  for (int column = 0; column < grid.columns(); ++column) {
    count += is_running_text(table.rows, grid.x(column), grid.x(column + 1), table.letter_height);
  }
  return count >= 2;
}

bool is_chart(const RuledArea& area, const std::vector<TextPiece>& pieces, int letter_height) {
  constexpr int kReach = 8;  // letter heights
  const I2BOX& box = area.box;
  const I2BOX beside = to_box({box.left - kReach * letter_height, box.top - letter_height, box.left + letter_height,
                               box.bottom + letter_height});
  return !area.rules.levels.empty() && has_axis(text_rows(pieces, beside), beside.left, beside.right);
}

/// Rules of writing paper run through words, as do those of boxes that a form was typed across.
bool cuts_words(const RuledArea& area, const std::vector<TextPiece>& pieces, int letter_height) {
  constexpr int kFewest = 3, kFewestShare = 40;  // one word in so many
  const int reach = letter_height / 3;           // a bent rule touches words beside it
  int words = 0, cut = 0;
  for (const TextPiece& piece : pieces) {
    const I2COORD middle = piece.box.centre();
    if (!area.box.contains(middle)) continue;
    for (const TextWord& word : piece.words) {
      ++words;
      cut += std::ranges::any_of(area.rules.uprights, [&](const RuleLine& rule) {
        return rule.from < middle.y && rule.to > middle.y && word.left + reach < rule.place &&
               word.right - reach > rule.place;
      });
    }
  }
  return cut >= kFewest && kFewestShare * cut >= words;
}

}  // namespace

bool is_chart_or_paper(const RuledArea& area, const std::vector<TextPiece>& pieces, int letter_height) {
  return is_chart(area, pieces, letter_height) || cuts_words(area, pieces, letter_height);
}

bool has_numbered_lines(const std::vector<TextRow>& rows) {
  constexpr int kFewest = 6;
  int last = 0, counted = 0;
  for (const TextRow& row : rows) {
    const auto stands_twice = [&](const TextPiece* piece) {
      const auto says_same = [&](const TextPiece* other) { return other->value == piece->value; };
      return piece->value && std::ranges::count_if(row.pieces, says_same) > 1;
    };
    const auto number = std::ranges::find_if(row.pieces, stands_twice);
    if (number == row.pieces.end()) continue;
    counted += *(*number)->value == last + 1;
    last = *(*number)->value;
  }
  return counted >= kFewest;
}

int count_filled_cells(const TableDraft& table, const TableGrid& grid) { return Filling(table, grid).filled_cells(); }

bool is_table(const TableDraft& table, const TableGrid& grid) {
  constexpr int kFewestFilled = 4;
  constexpr std::size_t kFewestLevels = 3;
  constexpr int kHighestRow = 6;  // letter heights; charts have few words far apart
  const Filling filling(table, grid);
  const int filled = filling.filled_cells();
  if (filling.used_rows < 2 || filling.used_columns < 2 || filled < kFewestFilled) return false;
  if (4 * filled < std::ssize(filling.cells) || 2 * filling.letters_of_text() > filling.letters()) return false;
  for (int column = 0; column < grid.columns(); ++column) {
    if (has_axis(table.rows, grid.x(column), grid.x(column + 1))) return false;
  }
  if (table.is_parted_by_text && (has_text_in_columns(table, grid) || has_dots_to_numbers(table.rows))) return false;

  if (table.area.is_grid()) {
    if (!is_closed_by_rules(table)) return false;
    // Mere boxes, maybe below one another, tell nothing about what stands in them.
    return !table.is_parted_by_text || !is_stack_of_boxes(table) || has_rows_of_table(table, grid, filling);
  }
  if (table.area.has_levels_alone() && reaches_past_text(table)) return false;
  const int height = grid.y(grid.rows()) - grid.y(0);
  if (height > kHighestRow * table.letter_height * std::ssize(table.rows)) return false;
  if (table.rule_ys.size() >= kFewestLevels) return true;
  return table.area.has_levels_alone() ? filling.has_column_of_numbers() : has_rows_of_table(table, grid, filling);
}

}  // namespace tevk
