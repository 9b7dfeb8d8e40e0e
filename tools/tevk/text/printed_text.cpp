/*
 * Turns the letters of a page into text, zone by zone. Letters become lines, lines get marks from
 * their zones and neighbours, and runs of lines with one zone number become the zones to read.
 * Each turn of the main loop takes a table or a single zone off the front, may reorder what
 * remains, decides on an empty line and appends the text. Zones and the table finder refer to the
 * lines, and these to the letters, so both vectors must stay unchanged in size until the end.
 */
#include "tools/tevk/text/printed_text.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <vector>

#include "host/page/page.h"
#include "host/text/characters.h"
#include "host/text/utf8.h"
#include "tools/tevk/text/level_letters.h"
#include "tools/tevk/text/paragraphs.h"
#include "tools/tevk/text/printed_cells.h"
#include "tools/tevk/text/printed_table.h"
#include "tools/tevk/text/table_columns.h"
#include "tools/tevk/text/table_rows.h"

namespace tevk {
namespace {

// Each line keeps its line end as its last letter. Letters after the last line end make a line as
// well, so none are lost.
std::vector<PrintedLine> lines_of(std::span<const LETTER> letters) {
  std::vector<PrintedLine> lines;
  while (!letters.empty()) {
    const auto end = std::ranges::find_if(letters, &LETTER::is_line_end);
    const std::size_t length = end == letters.end() ? letters.size() : end - letters.begin() + 1;
    lines.emplace_back(letters.first(length));
    letters = letters.subspan(length);
  }
  return lines;
}

// Parts on neighbouring lines with one zone number; a number that comes back later begins another
// part. None is empty, so callers may read the front of each.
std::vector<PrintedZone> zones_of(std::span<const PrintedLine> lines) {
  std::vector<PrintedZone> zones;
  while (!lines.empty()) {
    const auto end = std::ranges::find_if(lines, [&](const PrintedLine& line) { return line.zone != lines[0].zone; });
    zones.push_back(lines.first(end - lines.begin()));
    lines = lines.subspan(zones.back().size());
  }
  return zones;
}

void append_zone(std::u16string& text, PrintedZone zone, double line_distance) {
  const std::vector<bool> starts = paragraph_starts(zone, line_distance);
  for (std::size_t i = 0; i < zone.size(); ++i) {
    // The empty line before the zone itself is left to printed_text, which knows what came before.
    if (starts[i] && !zone[i].is_on_side) text += u'\n';
    append_line(text, zone[i]);
    text += u'\n';
  }
}

void append_rows(std::u16string& text, const std::vector<PrintedRow>& rows) {
  std::vector<int> baselines;
  for (const PrintedRow& row : rows) baselines.push_back(row.front().baseline);
  const std::vector<bool> are_apart = stand_apart(baselines);
  const RowGrid grid(rows);
  for (std::size_t i = 0; i < rows.size(); ++i) {
    if (are_apart[i]) text += u'\n';
    std::u16string row;
    for (std::size_t part = 0; part < rows[i].size(); ++part) {
      // Spaces at the end of the part before are dropped first, so that the grid reckons from
      // where its text ends.
      row.resize(row.find_last_not_of(kSpaceCode) + 1);
      row.append(grid.spaces_before(rows[i], part, static_cast<int>(row.size())), kSpaceCode);
      append_line(row, rows[i][part]);
    }
    text += row + u'\n';
  }
}

void append_table(std::u16string& text, std::span<const PrintedZone> columns) {
  const std::size_t begin = text.size();
  for (const std::vector<PrintedRow>& list : lists_of(rows_of_table(columns))) {
    // The first list gets no empty line here, since printed_text has decided on that one.
    if (text.size() > begin) text += u'\n';
    append_rows(text, list);
  }
}

/// The list that a zone is an item of, as a tagged document tells; 0 for none.
int list_of(const CPage& page, PrintedZone zone) {
  const int index = zone.front().zone;
  const bool is_item = index < page.OCRZoneCount() && page.OCRZone(index).Zflags.has(ZoneFlag::Cell);
  return is_item ? std::max(0, page.OCRZone(index).order) : 0;
}

bool are_in_one_list(const CPage& page, PrintedZone a, PrintedZone b) {
  // Zones outside lists have 0 as well, so equal numbers alone would join them.
  const int list = list_of(page, a);
  return list > 0 && list == list_of(page, b);
}

/// Whether text of the same size stands above a zone in its column: the column goes on from there.
bool has_text_above(std::span<const PrintedZone> before, PrintedZone zone) {
  // For a line in font size 12, text above may differ by 2, as 6 * 2 is 12, but not by 3.
  constexpr std::size_t kFewestLines = 3;
  const PrintedLine& line = zone.front();
  return std::ranges::any_of(before, [&](PrintedZone above) {
    const PrintedLine& last = above.back();
    return above.size() >= kFewestLines && last.baseline < line.baseline && last.left < line.right &&
           line.left < last.right && 6 * std::abs(last.font_size - line.font_size) <= line.font_size;
  });
}

/// Notes at the end of a column stand in a sentence that goes on in the next one: they are read after that.
void put_notes_off(PrintedZone zone, std::vector<PrintedZone>& next) {
  // Of the zones to come, the first to continue the sentence further right and higher up is looked
  // for among five, so at most four are put off. Longer text of like size above it in its column
  // shows that the column begins earlier, and the order stays.
  constexpr std::size_t kMostNotes = 4;
  if (next.empty() || goes_on(zone, next.front())) return;
  const PrintedLine& end = zone.back();
  const auto goes_on_in = [&](PrintedZone other) {
    return other.front().left >= end.right && other.front().baseline < end.baseline && goes_on(zone, other);
  };
  const auto last = next.begin() + std::min(next.size(), kMostNotes + 1);
  const auto column = std::find_if(next.begin(), last, goes_on_in);
  if (column == last || has_text_above({next.begin(), column}, *column)) return;
  const auto leaves_column = [](PrintedZone above, PrintedZone below) {
    const PrintedLine &a = above.back(), &b = below.front();
    return b.baseline < a.baseline || b.left >= a.right || a.left >= b.right;
  };
  // The whole column moves, not just its first zone. With notes N and M, then A, B below it and C
  // in another column, the search stops at B, and N M A B C becomes A B N M C.
  const auto column_end = std::adjacent_find(column, next.end(), leaves_column);
  std::rotate(next.begin(), column, column_end == next.end() ? column_end : column_end + 1);
}

/// Whether zones are one row of a list that leads to a number, as a list of contents does.
bool is_entry_of_list(std::span<const PrintedZone> row) {
  constexpr int kFewestDots = 5;
  const auto has_lines = [](PrintedZone zone) { return zone.size() > 1; };
  const PrintedLine& end = row.back().front();
  // A single line needs a wide gap or five dots besides the digit at its end, or a sentence that
  // ends in a year would count as an entry.
  const bool is_led = row.size() > 1 || end.has_wide_gap || end.dot_count >= kFewestDots;
  return is_led && std::ranges::none_of(row, has_lines) && ChrUIsDigit(last_letter(end).code);
}

bool is_close_below(const PrintedLine& above, const PrintedLine& line) {
  constexpr int kFurthest = 3;  // heights of the first letter: dots make the mean small
  const int distance = line.baseline - above.baseline;
  return distance > 0 && distance <= kFurthest * above.letters.front().height;
}

}  // namespace

std::string printed_text(CPage& page) {
  std::u16string text;
  const std::vector<LETTER> letters = level_letters(page.GetLetters().GetText());
  std::vector<PrintedLine> lines = lines_of(letters);
  const CZone no_zone;
  for (PrintedLine& line : lines) {
    // Whoever deletes zones may leave their letters.
    const CZone& zone = line.zone < page.OCRZoneCount() ? page.OCRZone(line.zone) : no_zone;
    // The table is dereferenced further down for lines with this mark, so it is kept just where
    // the zone still has one.
    line.is_in_cell = line.is_in_cell && zone.table;
    line.is_told = zone.Zflags.has(ZoneFlag::Protected);
    line.is_on_side = zone.type == WT_LEFTTEXT || zone.type == WT_RIGHTTEXT;
  }
  // The marks from the zones must be set by now, as lines on the side can't follow in a row. The
  // table finder in turn relies on the marks made here.
  mark_cells(lines);
  const TableFinder tables(lines, page.Lines());
  const double line_distance = usual_line_distance(lines);
  PrintedZone above;  // empty after a table
  const PrintedLine* entry_above = nullptr;
  for (std::vector<PrintedZone> zones = zones_of(lines); !zones.empty();) {
    // At least one zone is taken off the list each time, which ends the loop.
    const std::vector<PrintedZone> columns = tables.take_table(zones);
    const bool is_found_table = columns.front().front().is_in_cell;
    const bool is_table = is_found_table || columns.size() > 1 || has_rows(columns.front());
    // Left empty for a table, so that no paragraph is joined to it from either side.
    const PrintedZone zone = is_table ? PrintedZone() : columns.front();
    // This changes which zone comes next, so it has to happen before the next turn takes one.
    if (!zone.empty()) put_notes_off(zone, zones);
    const bool is_joined =
        !above.empty() && !zone.empty() && (goes_on(above, zone) || are_in_one_list(page, above, zone));
    const PrintedLine* const entry = is_entry_of_list(columns) ? &columns.front().front() : nullptr;
    const bool is_in_list = entry && entry_above && is_close_below(*entry_above, *entry);
    // Anything that is no entry clears this, so entries close up just when they come one right
    // after the other.
    entry_above = entry;
    if (!text.empty() && !is_joined && !is_in_list) text += u'\n';
    if (is_found_table) {
      text += printed_table(*page.OCRZone(columns.front().front().zone).table, columns.front());
    } else if (is_table) {
      append_table(text, columns);
    } else {
      append_zone(text, zone, line_distance);
    }
    above = zone;
  }
  return utf8_from_utf16(text);
}

}  // namespace tevk
