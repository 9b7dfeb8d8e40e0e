/*
 * Brings letters into the order of zones and table cells and marks where these end.
 * SortLettersByCells must run before SetMakeUpEOFFlags, which finds ends by comparing neighbours.
 * Word boxes are built from spaces and line ends alone.
 */
#include "host/page/letter_order.h"

#include <algorithm>
#include <span>
#include <tuple>

#include "host/page/slant.h"

namespace tevk {
namespace {

auto place_of(const LETTER& letter) { return std::tuple(letter.zone, letter.cell); }

bool is_in_table(const CPage& page, const LETTER& letter) {
  // The zone number is compared with the count first, so a letter with a number beyond the zones
  // counts as outside tables.
  return letter.zone < page.OCRZoneCount() && page.OCRZone(letter.zone).table;
}

/// The cell that holds the letter's place in its line; `otherwise` when none does. Commas and quotes have their centres
/// above or below it, in another row of a close table.
int cell_at(const CZone& zone, const LETTER& letter, int otherwise) {
  const I2BOX bounds = to_box(zone.bounding_rect());
  I2COORD place = letter.box().centre();
  // A third of the font size above the baseline lies within the small letters: baseline 200 and
  // size 30 give 190. Without a baseline the centre of the box has to do.
  if (letter.baseline > 0) place.y = clamp_coordinate(letter.baseline - letter.font_size / 3);
  // Cells are level and relative to their zone, so the place is turned about the zone's centre
  // before the corner is taken off.
  place = Slant{zone.table->slope, bounds.centre()}.levelled(place) - bounds.top_left();
  const std::vector<CELL_INFO>& cells = zone.table->cells;
  auto hit = std::ranges::find_if(cells, [&](const CELL_INFO& cell) { return to_box(cell.rect).contains(place); });
  return hit == cells.end() ? otherwise : static_cast<int>(hit - cells.begin());
}

}  // namespace

void SortLettersByCells(CPage& page) {
  std::span<LETTER> letters = page.GetLetters().GetText();
  const LETTER* previous = nullptr;
  for (LETTER& letter : letters) {
    if (is_in_table(page, letter)) {
      // The letter before in reading order lends its cell to spaces and to letters that no cell
      // holds; at the start of a zone that is cell 0. This needs the order from before the
      // sorting.
      int before = previous && previous->zone == letter.zone ? previous->cell : 0;
      // A space goes with the word that it follows.
      letter.cell = letter.is_space() ? before : cell_at(page.OCRZone(letter.zone), letter, before);
    }
    previous = &letter;
  }
  // Letters outside tables are sorted by the cell number they came with.
  std::ranges::stable_sort(letters, {}, place_of);
}

void SetMakeUpEOFFlags(CPage& page) {
  std::span<LETTER> letters = page.GetLetters().GetText();
  for (std::size_t i = 0; i < letters.size(); ++i) {
    LETTER& letter = letters[i];
    const LETTER* next = i + 1 < letters.size() ? &letters[i + 1] : nullptr;
    bool in_table = is_in_table(page, letter);
    // Outside tables a change of cell ends nothing.
    bool ends_cell = in_table && (!next || place_of(*next) != place_of(letter));
    bool ends_zone = !next || next->zone != letter.zone;
    letter.ends.set(LetterEnd::InCell, in_table);
    letter.ends.set(LetterEnd::Cell, ends_cell);
    letter.ends.set(LetterEnd::Zone, ends_zone);
    letter.ends.set(LetterEnd::Page, !next);
    // Line is only added: line ends set earlier within a cell or zone remain.
    if (ends_cell || ends_zone) letter.ends.set(LetterEnd::Line);
  }
}

std::vector<I2BOX> DecompCreateWordRects(const CLetterCont& letters) {
  std::vector<I2BOX> words;
  bool in_word = false;
  for (const LETTER& letter : letters.GetText()) {
    if (!letter.is_space()) {
      if (!in_word) words.emplace_back();
      words.back() |= letter.box();
    }
    // A letter that carries the line end still belongs to its word, but the next one begins a new
    // box. A word parted by a hyphen thus gets two.
    in_word = !letter.is_space() && !letter.is_line_end();
  }
  return words;
}

}  // namespace tevk
