#include "engine/tables/text_places.h"

#include <string_view>

#include "engine/tables/white_gaps.h"
#include "host/base/statistics.h"

namespace tevk {
namespace {

/// For shares of rows, as one in so many.
struct GapLimits {
  int most_crossing;
  int fewest_parted;  // with entries on both sides
};

int count_parted(const TableDraft& table, int x, int left, int right) {
  int count = 0;
  for (const TextRow& row : table.rows) {
    bool has_before = false, has_behind = false;
    for (const TextPiece* piece : row.pieces) {
      if (piece->letters == 1 && piece->marks == 1) continue;
      has_before |= piece->box.right <= x && piece->box.left >= left - table.near;
      has_behind |= piece->box.left >= x && piece->box.right <= right + table.near;
    }
    count += has_before && has_behind;
  }
  return count;
}

void part_columns(TableDraft& table, const GapLimits& limits) {
  constexpr int kFewestParted = 2;
  const int h = table.letter_height;
  std::vector<int> added;
  for (std::size_t column = 0; column + 1 < table.xs.size(); ++column) {
    const int left = table.xs[column], right = table.xs[column + 1];
    const RowCover cover(table.rows, left, right, h / 3);
    for (const TextSpan& gap : cover.gaps(cover.rows() / limits.most_crossing, h / 2)) {
      const TextSpan clear = cover.clearest_part(gap);
      const int middle = (clear.left + clear.right) / 2, parted = count_parted(table, middle, left, right);
      if (parted >= kFewestParted && limits.fewest_parted * parted >= cover.rows()) added.push_back(middle);
    }
  }
  table.xs.insert(table.xs.end(), added.begin(), added.end());
  std::ranges::sort(table.xs);
}

/// Signs of currencies may stand in line below each other: they belong to the numbers behind them. One that is misread
/// may have two letters, everywhere the same.
void join_signs_to_numbers(TableDraft& table) {
  for (std::size_t column = 0; column + 2 < table.xs.size(); ++column) {
    int signs = 0, others = 0;
    std::u16string_view misread;
    for (const TextRow& row : table.rows) {
      for (const TextPiece* piece : row.pieces) {
        if (table.column_of(*piece) != static_cast<int>(column)) continue;
        if (misread.empty() && piece->letters == 2) misread = piece->text;
        ++(piece->marks == 1 && (piece->letters == 1 || piece->text == misread) ? signs : others);
      }
    }
    const int side = table.xs[column + 1];
    if (signs > 0 && others == 0 && std::ranges::count(table.rule_xs, side) == 0) std::erase(table.xs, side);
  }
}

/// Further lines of an entry stand closer than rows do, and most have nothing in the first column. Tells the largest
/// distance of such lines, 0 when each line is a row.
int distance_in_entries(const TableDraft& table) {
  constexpr std::size_t kFewestDistances = 4;
  constexpr int kFewestLines = 3;
  const std::vector<TextRow>& rows = table.rows;
  std::vector<int> distances;
  for (std::size_t i = 1; i < rows.size(); ++i) distances.push_back(rows[i].baseline - rows[i - 1].baseline);
  if (distances.size() < kFewestDistances) return 0;
  const int close = 6 * ranked_value(distances, 0.1) / 5;
  int lines = 0, begin_rows = 0;
  for (std::size_t i = 1; i < rows.size(); ++i) {
    if (distances[i - 1] > close) continue;
    const auto numbers = std::ranges::count_if(rows[i].pieces, &TextPiece::is_number);
    ++lines;
    begin_rows += table.column_of(*rows[i].pieces.front()) <= 0 || 2 * numbers >= std::ssize(rows[i].pieces);
  }
  return lines >= kFewestLines && 2 * begin_rows <= lines ? close : 0;
}

/// Whether a line stands alone below words of its column.
bool continues_entry(const TableDraft& table, const TextRow& above, const TextRow& line) {
  const TextPiece& piece = *line.pieces.front();
  const int column = table.column_of(piece);
  if (line.pieces.size() > 1 || column <= 0 || piece.is_number()) return false;
  return piece.box.left > table.xs[column] - table.letter_height / 3 &&
         std::ranges::any_of(above.pieces, [&](const TextPiece* other) {
           return table.column_of(*other) == column && !other->is_number();
         });
}

/// Whether numbers stand beside the middle of a name that has two lines, for one of these and the numbers.
bool stands_between_lines(const TableDraft& table, const TextRow& above, const TextRow& row) {
  const auto is_in_both = [&](const TextPiece* piece) {
    return std::ranges::any_of(
        row.pieces, [&](const TextPiece* other) { return table.column_of(*other) == table.column_of(*piece); });
  };
  return 2 * (row.baseline - above.baseline) < 3 * table.letter_height &&
         std::ranges::none_of(above.pieces, is_in_both);
}

/// Whether words run up the page. They reach beside lines above their own.
bool has_upright_words(const TextRow& row, int letter_height) {
  return std::ranges::any_of(row.pieces, [=](const TextPiece* piece) {
    return piece->letters > 1 && piece->box.height() > std::max<int>(2 * letter_height, piece->box.width());
  });
}

void part_rows(TableDraft& table) {
  const int h = table.letter_height, close = distance_in_entries(table);
  for (std::size_t i = 1; i < table.rows.size(); ++i) {
    const TextRow &above = table.rows[i - 1], &row = table.rows[i];
    const auto is_between = [&](int y) { return y > above.baseline - h / 2 && y < row.baseline; };
    if (std::ranges::any_of(table.rule_ys, is_between) || continues_entry(table, above, row)) continue;
    if (has_upright_words(row, h)) continue;
    if (stands_between_lines(table, above, row)) continue;
    const bool begins_row = row.has_number() && table.column_of(*row.pieces.front()) <= 0;
    if (row.baseline - above.baseline <= close && !begins_row) continue;
    table.ys.push_back((std::max(above.baseline, above.bottom - h / 4) + row.top) / 2);
  }
  std::ranges::sort(table.ys);
  table.ys.erase(std::unique(table.ys.begin(), table.ys.end()), table.ys.end());
}

}  // namespace

bool has_rows_between_rules(const TableDraft& table) {
  constexpr int kManyRows = 4, kShort = 16;  // letters
  const auto has_entries = [](const TextRow& row) {
    return row.pieces.size() >= 2 &&
           std::ranges::any_of(row.pieces, [](const TextPiece* piece) { return piece->letters <= kShort; });
  };
  int in_groups = 0;
  for (std::size_t band = 0; band + 1 < table.ys.size(); ++band) {
    int rows = 0, with_entries = 0;
    for (const TextRow& row : table.rows) {
      if (row.baseline <= table.ys[band] || row.baseline > table.ys[band + 1]) continue;
      ++rows;
      with_entries += has_entries(row);
    }
    if (rows >= kManyRows && 2 * with_entries >= rows) in_groups += rows;
  }
  return 2 * in_groups > std::ssize(table.rows);
}

void part_by_text(TableDraft& table) {
  part_columns(table, {.most_crossing = 7, .fewest_parted = 6});
  part_columns(table, {.most_crossing = 3, .fewest_parted = 2});  // sums of receipts cross the gaps
  join_signs_to_numbers(table);
  part_rows(table);
}

}  // namespace tevk
