/*
 * Puts leaders among the letters of a page and ties letters to table cells. The number of marks,
 * the kind of leader and its dashes come from the line record, which gets the Leader mark in
 * return.
 */
#include "engine/lines/letters/leader_letters.h"

#include <algorithm>

namespace tevk {

int count_leader_marks(const UL_HLINE& line, int left, int right, int letter_width) {
  if (line.style != ClumpStyle::solid) return line.dash_count;
  // Rounded up: 100 pixels at a letter width of 12 give (99 + 12) / 12 = 9.
  return letter_width == 0 ? 0 : (right - left - 1 + letter_width) / letter_width;
}

void insert_line_leader(CPage& page, int index, int reference, const tagRECT& rect, UL_HLINE& line, int letter_width) {
  const int count = count_leader_marks(line, rect.left, rect.right, letter_width);
  page.GetLetters().InsertLeader(index, reference, rect, count, leader_kind(line.style));
  set_dashes(page.GetLetters().GetText()[index], line.dashes);
  line.marks.set(LineMark::Leader);
}

void set_letter_cell(CPage& page, int index) {
  const std::span<LETTER> letters = page.GetLetters().GetText();
  LETTER& letter = letters[index];
  if (!is_in_table_zone(page, letter) || !page.OCRZone(letter.zone).table) return;
  const CZone& zone = page.OCRZone(letter.zone);
  const int x = letter.left + letter.width / 2 - zone.bounding_rect().left;
  const int y = letter.top + letter.height / 2 - zone.bounding_rect().top;
  const std::vector<CELL_INFO>& cells = zone.table->cells;
  // Right and bottom edges are excluded, so a centre on the edge between two adjoining cells falls
  // into the latter.
  const auto cell = std::ranges::find_if(cells, [x, y](const CELL_INFO& c) {
    return c.rect.left <= x && x < c.rect.right && c.rect.top <= y && y < c.rect.bottom;
  });
  if (cell == cells.end()) return;
  letter.cell = static_cast<int32_t>(cell - cells.begin());
  if (index == 0) return;
  LETTER& before = letters[index - 1];
  // The letter follows the one that closed this cell, so the end mark moves on to it.
  if (before.zone == letter.zone && before.cell == letter.cell && before.ends.has(LetterEnd::Cell)) {
    before.ends.clear(LetterEnd::Cell);
    letter.ends.set(LetterEnd::Cell);
  }
}

}  // namespace tevk
