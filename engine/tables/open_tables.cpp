/*
 * Finds tables by the arrangement of text alone, without drawn rules. Pieces are first parted at
 * columns of lists; within each part, zones are grouped by side_by_side, and the rows of a group
 * are cut into stretches that begin at a wide row. Each stretch is parsed by itself, and one that
 * gives no table is still kept, since join_stretches may fuse it with another. Joining needs the
 * stretches of all groups and the text of all zones in the part, so it comes last, before those
 * without a table are dropped.
 */
#include "engine/tables/open_tables.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <ranges>
#include <set>

#include "engine/tables/repeated_heads.h"
#include "engine/tables/side_by_side.h"
#include "engine/tables/text_rows.h"
#include "host/page/list_columns.h"

namespace tevk {
namespace {

constexpr double kFar = 2.6;  // usual distances of rows: more than a blank line

/// Rows with several parts, and the table that they make by themselves.
struct Stretch {
  I2BOX box;
  std::optional<FoundTable> table;
};

bool spans_most_of(const I2BOX& box, const TextRow& row) { return 2 * row.spans.front().width() > box.width(); }

/// Whether a line goes on below an entry that isn't in the first column.
bool continues_entry(const TextRow& above, const TextRow& line, int table_left) {
  const TextPiece& piece = *line.pieces.front();
  // With a height of 20, the line may be at most 40 below the row's baseline, and must begin more
  // than 40 right of the table's edge and within 10 of an entry's left side.
  return line.pieces.size() == 1 && line.baseline - above.baseline <= 2 * piece.height &&
         piece.box.left > table_left + 2 * piece.height &&
         std::ranges::any_of(above.pieces, [&piece](const TextPiece* entry) {
           return 2 * std::abs(entry->box.left - piece.box.left) <= piece.height;
         });
}

/// Whether a line below the first entry of a row ends before the next one begins.
bool stays_in_first_column(const TextRow& above, const TextRow& line) {
  // The check of is_wide must come first: reading pieces[1] relies on a wide row having at least
  // two pieces.
  return above.is_wide && line.pieces.back()->box.right < above.pieces[1]->box.left - above.pieces[1]->word_gap;
}

/// From one wide row to another. A line across most of the area ends such a stretch, a short one doesn't.
std::vector<I2BOX> wide_stretches(const std::vector<TextRow>& rows, const I2BOX& area) {
  const double far = kFar * usual_row_distance(rows);
  const auto is_wide = [](const TextRow& row) { return row.is_wide && !row.is_typed_rule; };
  const auto ends_before = [&](const TextRow& above, const TextRow& row) {
    const bool is_text = !row.is_wide && !row.is_typed_rule && spans_most_of(area, row) &&
                         !continues_entry(above, row, area.left) && !stays_in_first_column(above, row);
    return is_text || row.is_title_beside(above) || row.baseline - above.baseline > far;
  };
  std::vector<I2BOX> stretches;
  for (auto first = std::ranges::find_if(rows, is_wide); first != rows.end();) {
    // adjacent_find gives the row above the break, so one is added to reach the end of the
    // stretch.
    const auto end_above = std::adjacent_find(first, rows.end(), ends_before);
    const auto end = end_above == rows.end() ? end_above : end_above + 1;
    // Lines below the last wide row are trimmed off; the loop stops at `first` at the latest,
    // which is wide. Then lines that continue an entry are taken back in.
    auto last = end - 1;
    while (!is_wide(*last)) --last;
    while (last + 1 != end && continues_entry(*last, *(last + 1), area.left)) ++last;
    stretches.push_back(to_box({area.left, first->top - 1, area.right, last->bottom + 1}));
    first = std::find_if(end, rows.end(), is_wide);
  }
  return stretches;
}

/// Whether each wide row has entries in several columns.
bool stands_in_columns(const FoundTable& table, const std::vector<TextRow>& rows) {
  std::set<int> sides;
  for (const CELL_INFO& cell : table.table.cells) sides.insert(table.box.left + cell.rect.left);
  return std::ranges::all_of(rows, [&](const TextRow& row) {
    std::set<int> used;
    for (const TextPiece* piece : row.pieces) {
      // The nearest cell side at or left of the middle names the column: with sides at 100, 300
      // and 500, a middle of 320 gives 300. The clamp keeps prev from stepping before the first
      // side, provided that some cell begins at the box's left edge.
      used.insert(*std::prev(sides.upper_bound(std::max<int>(piece->middle(), table.box.left))));
    }
    return !row.is_wide || used.size() > 1;
  });
}

/// The table of two stretches, when they have the same columns together, too, and nothing else between them.
std::optional<FoundTable> joined_table(const Stretch& above, const Stretch& below, const std::vector<TextPiece>& pieces,
                                       int letter_height) {
  constexpr int kFurthest = 8;  // rows
  if (!above.table && !below.table) return {};
  const FoundTable& known = above.table ? *above.table : *below.table;
  const int gap = below.box.top - above.box.bottom;
  // The gap is measured in mean rows of the known table: 200 pixels over 10 rows allow 160.
  // Stretches that overlap in height are not joined.
  if (gap < 0 || gap > kFurthest * known.box.height() / known.rows) return {};
  if (2 * above.box.h_overlap(below.box) < std::min(above.box.width(), below.box.width())) return {};
  I2BOX box = above.box;
  box |= below.box;
  // Together they may be at most a tenth wider than the wider one: 440 for widths of 400 and 380.
  if (10 * box.width() > 11 * std::max(above.box.width(), below.box.width())) return {};

  const std::vector<TextRow> rows = text_rows(pieces, box);
  // The usual distance comes from the known table alone, so that blank lines between the stretches
  // don't raise it.
  const double far = kFar * usual_row_distance(text_rows(pieces, known.box));
  for (std::size_t i = 1; i < rows.size(); ++i) {
    const bool is_between = rows[i].baseline > above.box.bottom && rows[i].baseline < below.box.top;
    const bool is_apart = rows[i].baseline - rows[i - 1].baseline > far || rows[i].is_title_beside(rows[i - 1]);
    if (is_apart || (is_between && spans_most_of(box, rows[i]))) return {};
  }
  if (part_at_heads({box, {}}, pieces, letter_height).size() > 1) return {};
  auto table = parse_table({box, {}}, pieces, letter_height);
  if (!table) return {};
  const auto [fewest, most] =
      std::minmax({(above.table ? *above.table : known).columns, (below.table ? *below.table : known).columns});
  // A stretch without a table takes the known count: 4 and none allow 4 or 5 columns, 4 and 5
  // allow 4 to 6.
  if (table->columns < fewest || table->columns > most + 1) return {};
  for (const Stretch* stretch : {&above, &below}) {
    // A stretch that had no table has no count to compare, so its wide rows must show that they
    // use the new columns.
    if (!stretch->table && !stands_in_columns(*table, text_rows(pieces, stretch->box))) return {};
  }
  return table;
}

/// Blank lines and headings cut a table apart.
void join_stretches(std::vector<Stretch>& stretches, const std::vector<TextPiece>& pieces, int letter_height) {
  // joined_table expects the upper stretch first. A joined box keeps the top of the upper one, so
  // the order holds.
  std::ranges::sort(stretches, {}, [](const Stretch& stretch) { return std::pair(stretch.box.top, stretch.box.left); });
  for (std::size_t i = 0; i < stretches.size(); ++i) {
    for (std::size_t k = i + 1; k < stretches.size(); ++k) {
      auto table = joined_table(stretches[i], stretches[k], pieces, letter_height);
      if (!table) continue;
      stretches[i].box |= stretches[k].box;
      stretches[i].table = std::move(table);
      stretches.erase(stretches.begin() + static_cast<std::ptrdiff_t>(k));
      // The loop's increment makes this i + 1: the grown stretch is tried again with each one
      // behind it, even those refused before.
      k = i;
    }
  }
}

using Zones = std::vector<std::vector<TextPiece>>;

/// The text of each column of lists, and the rest: rows of one column don't go on in another.
std::vector<Zones> part_at_lists(const Zones& zones, int letter_height) {
  std::vector<I2BOX> boxes;
  for (const TextPiece& piece : zones | std::views::join) boxes.push_back(piece.box);
  const std::vector<I2BOX> columns = columns_of_lists(boxes, 0, letter_height);
  if (columns.empty()) return {zones};
  // The extra last part takes pieces that no column holds, as find_if then returns the end. Each
  // part has a place for every zone, so that zone indices stay valid.
  std::vector<Zones> parts(columns.size() + 1, Zones(zones.size()));
  for (std::size_t zone = 0; zone < zones.size(); ++zone) {
    for (const TextPiece& piece : zones[zone]) {
      const auto holds_it = [&piece](const I2BOX& column) { return column.contains(piece.box.centre()); };
      parts[std::ranges::find_if(columns, holds_it) - columns.begin()][zone].push_back(piece);
    }
  }
  return parts;
}

std::vector<FoundTable> tables_in(const Zones& zones, int letter_height) {
  std::vector<Stretch> stretches;
  for (const std::vector<TextPiece>& pieces : side_by_side(zones)) {
    const I2BOX area = box_of(pieces);
    for (const I2BOX& box : wide_stretches(text_rows(pieces, area), area)) {
      for (const RuledArea& part : part_at_heads({box, {}}, pieces, letter_height)) {
        stretches.push_back({part.box, parse_table(part, pieces, letter_height)});
      }
    }
  }
  std::vector<TextPiece> all;
  for (const std::vector<TextPiece>& pieces : zones) all.insert(all.end(), pieces.begin(), pieces.end());
  join_stretches(stretches, all, letter_height);
  std::vector<FoundTable> tables;
  for (Stretch& stretch : stretches) {
    if (stretch.table) tables.push_back(std::move(*stretch.table));
  }
  return tables;
}

}  // namespace

std::vector<FoundTable> open_tables(const std::vector<std::vector<TextPiece>>& zones, int letter_height) {
  std::vector<FoundTable> tables;
  // Results follow the parts, so tables from text outside the list columns come last.
  for (const Zones& part : part_at_lists(zones, letter_height)) {
    std::ranges::move(tables_in(part, letter_height), std::back_inserter(tables));
  }
  return tables;
}

}  // namespace tevk
