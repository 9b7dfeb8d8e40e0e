/*
 * Turns the horizontal rule lines of a tree into records for the search of underlines and leaders.
 * Both lines of a double one hold the other's index, so records must keep their places in the
 * vector once pairing is done. Table splitters are found later, rows before columns, because a
 * line that parts rows must not be cut where a column crosses it.
 */
#include "engine/lines/letters/underline_records.h"

#include <algorithm>
#include <cstdlib>

#include "engine/lines/page/tree_lines.h"
#include "host/page/page.h"

namespace tevk {
namespace {

uint8_t to_byte(float value) { return static_cast<uint8_t>(std::clamp(value, 0.0f, 255.0f)); }

UL_HLINE make_record(const CLUMP& line) {
  UL_HLINE record;
  record.x1 = static_cast<int>(line.end_a.x);
  record.y1 = static_cast<int>(line.end_a.y);
  record.x2 = static_cast<int>(line.end_b.x);
  record.y2 = static_cast<int>(line.end_b.y);
  // Later tests such as reaches count on x1 being the left end.
  if (record.x1 > record.x2) {
    std::swap(record.x1, record.x2);
    std::swap(record.y1, record.y2);
  }
  record.style = line.style;
  record.dashes.length = to_byte(static_cast<float>(line.unit_size));
  record.dash_count = line.unit_count;
  // With a single unit there is no gap to divide by. A length of 100 with 5 units of 12 leaves 40
  // for 4 gaps, so the gap is 10.
  if (line.unit_count >= 2) {
    const float dashes = static_cast<float>(line.unit_size * line.unit_count);
    record.dashes.gap = to_byte((line.length - dashes) / static_cast<float>(line.unit_count - 1));
  }
  return record;
}

bool are_double(const UL_HLINE& a, const UL_HLINE& b) {
  constexpr int kEnds = 10, kApart = 15;  // pixels
  // Equal doubled flags keep a paired line from taking one without a partner: of three lines close
  // together the first two pair up and the third stays single.
  return a.style == b.style && a.doubled == b.doubled && std::abs(a.x1 - b.x1) < kEnds &&
         std::abs(a.x2 - b.x2) < kEnds && std::abs(a.y1 - b.y1) < kApart && std::abs(a.y2 - b.y2) < kApart;
}

void mark_double_lines(std::vector<UL_HLINE>& lines) {
  for (std::size_t i = 0; i < lines.size(); ++i) {
    for (std::size_t j = i + 1; j < lines.size(); ++j) {
      if (!are_double(lines[i], lines[j])) continue;
      lines[i].doubled = lines[j].doubled = true;
      lines[i].partner = static_cast<int>(j);
      lines[j].partner = static_cast<int>(i);
    }
  }
}

bool reaches(const UL_HLINE& line, const tagRECT& window) {
  // The cheap tests on the outer limits spare line_touches_rect for lines far away.
  return std::max(line.y1, line.y2) >= window.top && std::min(line.y1, line.y2) <= window.bottom &&
         line.x1 <= window.right && window.left <= line.x2 && line_touches_rect(line, window);
}

/// Rows of dots and dashes part a table only when they go all the way across.
bool may_part_rows(const UL_HLINE& line, const tagRECT& table) {
  constexpr int kShort = 32;  // pixels
  // The test for equal x comes first, since the slope divides by the width.
  if (line.x1 == line.x2 || (line.y2 - line.y1) / (line.x2 - line.x1) >= 2) return false;
  const bool solid = line.style == ClumpStyle::solid || line.doubled;
  return solid || (std::abs(line.x2 - table.right) < kShort && std::abs(line.x1 - table.left) < kShort);
}

void make_splitter(std::vector<UL_HLINE>& lines, UL_HLINE& line) {
  line.marks = LineMark::Splitter;
  if (line.doubled) lines[line.partner].marks = LineMark::Splitter;
}

void mark_row_splitters(const CZone& zone, std::vector<UL_HLINE>& lines) {
  constexpr int kAround = 8;
  const tagRECT table = zone.bounding_rect();
  const auto mark_near = [&](int y, int from, int to) {
    const tagRECT window = {from, y - kAround, to, y + kAround};
    for (UL_HLINE& line : lines) {
      if (!line.marks.has(LineMark::Splitter) && may_part_rows(line, table) && reaches(line, window)) {
        make_splitter(lines, line);
      }
    }
  };
  // Splitter positions count from the table's corner, so they are shifted to page coordinates.
  for (const TableSplitter& row : zone.table->h_splitters) {
    mark_near(table.top + row.position, table.left + row.from, table.left + row.to);
  }
  mark_near(table.top, table.left, table.right);
  mark_near(table.bottom, table.left, table.right);
}

void cut_at_columns(const CZone& zone, std::vector<UL_HLINE>& lines) {
  constexpr int kAround = 3;
  const tagRECT table = zone.bounding_rect();
  for (const TableSplitter& column : zone.table->v_splitters) {
    const int x = table.left + column.position;
    const Segment splitter = {x, table.top + column.from, x, table.top + column.to};
    const tagRECT window = {x - kAround, splitter.y1, x + kAround, splitter.y2};
    for (UL_HLINE& line : lines) {
      if (line.marks.has(LineMark::Splitter) || !reaches(line, window)) continue;
      if (line.x1 == line.x2 || (line.y2 - line.y1) / (line.x2 - line.x1) > 1) {
        line.marks = LineMark::Splitter;
      } else if (const std::optional<I2COORD> end = segment_intersection(line, splitter)) {
        // Only the part left of the column stays: a line from 100 to 400 crossed at 250 then ends
        // at 250.
        line.x2 = end->x;
        line.y2 = end->y;
      }
    }
  }
}

}  // namespace

std::vector<UL_HLINE> make_underline_records(const DLIST<POLY_BASE>& tree) {
  std::vector<UL_HLINE> lines;
  for_rule_lines(tree, [&lines](const CLUMP& line) {
    if (is_horizontal(line)) lines.push_back(make_record(line));
  });
  // Pairing stores indices, so it waits until every line is in the vector.
  mark_double_lines(lines);
  return lines;
}

void mark_line(std::vector<UL_HLINE>& lines, UL_HLINE& line, LineMark mark, bool on) {
  line.marks.set(mark, on);
  if (line.doubled) lines[line.partner].marks.set(mark, on);
}

void shift_underlined_letters(std::vector<UL_HLINE>& lines, int index) {
  for (UL_HLINE& line : lines) {
    // With a letter put in at 5, a line over letters 3 to 7 comes to cover 3 to 8. The -1 for none
    // stays, as indices are not negative.
    if (line.first_letter >= index) ++line.first_letter;
    if (line.last_letter >= index) ++line.last_letter;
  }
}

void find_table_splitters(const CPage& page, std::vector<UL_HLINE>& lines) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    // A zone can have the table type without a table, and mark_row_splitters and cut_at_columns
    // both dereference it.
    if (zone.type != WT_TABLE || !zone.table) continue;
    mark_row_splitters(zone, lines);
    cut_at_columns(zone, lines);
  }
}

}  // namespace tevk
