#include "engine/tables/table_zones.h"

#include <algorithm>
#include <functional>
#include <set>

#include "engine/tables/text_rows.h"
#include "host/page/letter_order.h"

namespace tevk {
namespace {

/// Puts the letters of a table before all others, row by row, and tells how many they are and which zones had them.
/// Typed rules are no text any more: their letters go.
struct TableLetters {
  int count = 0;
  std::set<int> zones;

  TableLetters(CPage& page, const I2BOX& box, const Slant& slant) {
    const std::span<LETTER> letters = page.GetLetters().GetText();
    const std::vector<TextPiece> pieces = text_pieces(page, slant);
    std::vector<LETTER> order;
    std::vector<bool> is_taken(letters.size());
    for (const TextRow& row : text_rows(pieces, box)) {
      for (const TextPiece* piece : row.pieces) {
        std::fill(is_taken.begin() + piece->first, is_taken.begin() + piece->end, true);
        if (row.is_typed_rule) continue;
        order.insert(order.end(), letters.begin() + piece->first, letters.begin() + piece->end);
        zones.insert(letters[piece->first].zone);
      }
    }
    count = static_cast<int>(order.size());
    if (count == 0) return;
    for (std::size_t i = 0; i < letters.size(); ++i) {
      if (!is_taken[i]) order.push_back(letters[i]);
    }
    std::ranges::copy(order, letters.begin());
    const int kept = static_cast<int>(order.size());
    page.GetLetters().DeleteLetters(kept, static_cast<int>(letters.size()) - kept);
  }
};

void delete_zone_without_letters(CPage& page, int zone) {
  const std::span<LETTER> letters = page.GetLetters().GetText();
  if (std::ranges::any_of(letters, [zone](const LETTER& letter) { return letter.zone == zone; })) return;
  page.DeleteOCRZone(zone);
  for (LETTER& letter : letters) {
    if (letter.zone > zone) --letter.zone;
  }
}

/// What stands above a table in the first zone that gives it letters becomes a zone of its own, which comes before it.
void part_text_above(CPage& page, const I2BOX& table, const Slant& slant, TableLetters& members) {
  const std::span<LETTER> letters = page.GetLetters().GetText(), others = letters.subspan(members.count);
  const int first = *members.zones.begin();
  const auto is_above = [&](const LETTER& letter) {  // by its line: a dot lies below the middle of other letters
    const I2COORD place(letter.left, clamp_coordinate(letter.baseline - letter.font_size / 3));
    return letter.zone == first && slant.levelled(place).y < table.top;
  };
  if (std::ranges::none_of(others, is_above)) return;
  CZone above = page.OCRZone(first);
  tagRECT below = above.bounding_rect();
  below.top = to_rect(slant.put_back(table)).top;
  above.SubRect(below);
  if (!page.InsertOCRZone(first, above)) return;
  const tagRECT rest = page.OCRZone(first).bounding_rect();
  page.SubOCRZoneRect(first + 1, rest);
  for (LETTER& letter : letters.first(members.count)) ++letter.zone;
  for (LETTER& letter : others) letter.zone += letter.zone >= first && !is_above(letter);
  std::set<int> moved;
  for (const int zone : members.zones) moved.insert(zone + 1);
  members.zones = std::move(moved);
}

/// Gives a zone another place among the others. `zones` are some of them.
void move_zone(CPage& page, int from, int to, std::set<int>& zones) {
  const int step = from < to ? 1 : -1;
  for (int zone = from; zone != to; zone += step) page.SwapOCRZones(zone, zone + step);
  const auto place_now = [=](int zone) {
    if (zone == from) return to;
    return std::min(from, to) <= zone && zone <= std::max(from, to) ? zone - step : zone;
  };
  for (LETTER& letter : page.GetLetters().GetText()) letter.zone = static_cast<uint16_t>(place_now(letter.zone));
  std::set<int> moved;
  for (const int zone : zones) moved.insert(place_now(zone));
  zones = std::move(moved);
}

/// What stands above a table and came between its zones is read before it, and its title just before it.
void order_text_above(CPage& page, const FoundTable& found, const tagRECT& table, std::set<int>& members) {
  const int row_height = table.height() / found.rows;
  const auto is_above = [&](int zone) {
    const tagRECT box = page.OCRZone(zone).bounding_rect();
    return box.bottom <= table.top && box.left < table.right && box.right > table.left;
  };
  const auto is_title = [&](int zone) {
    const tagRECT box = page.OCRZone(zone).bounding_rect();
    return table.left <= box.left && box.right <= table.right && box.height() < 2 * row_height &&
           table.top - box.bottom < 2 * row_height;
  };
  const int place = *members.begin();
  int nearest = -1, bottom = 0;
  for (int zone = 0; zone < place; ++zone) {
    const tagRECT box = page.OCRZone(zone).bounding_rect();
    if (is_above(zone) && box.bottom > bottom) nearest = zone, bottom = box.bottom;
  }
  if (nearest >= 0 && is_title(nearest)) move_zone(page, nearest, place - 1, members);
  for (int zone = place + 1; zone < *members.rbegin(); ++zone) {
    if (!members.contains(zone) && is_above(zone)) move_zone(page, zone, *members.begin(), members);
  }
}

/// The table takes the place of the first zone that gives it letters.
void insert_table(CPage& page, const FoundTable& found, const Slant& slant) {
  TableLetters members(page, found.box, slant);
  if (members.count == 0) return;
  part_text_above(page, found.box, slant, members);
  const tagRECT area = to_rect(slant.put_back(found.box));
  order_text_above(page, found, area, members.zones);
  const int place = *members.zones.begin();
  CZone zone = page.OCRZone(place);  // a caller knows it by what else it tells
  zone.type = WT_TABLE;
  zone.SetRect(area);
  zone.table = found.table;
  zone.table->slope = slant.slope;
  zone.region = nullptr;
  for (const int old : members.zones) {
    // One that lies within the table whole goes below, unless it keeps letters.
    if (!to_box(area).contains(to_box(page.OCRZone(old).bounding_rect()))) page.SubOCRZoneRect(old, area);
  }
  page.InsertOCRZone(place, zone);
  const std::span<LETTER> letters = page.GetLetters().GetText();
  for (LETTER& letter : letters) {
    if (letter.zone >= place) ++letter.zone;
  }
  for (LETTER& letter : letters.first(members.count)) letter.zone = static_cast<uint16_t>(place);
  for (auto old = members.zones.rbegin(); old != members.zones.rend(); ++old)
    delete_zone_without_letters(page, *old + 1);
}

/// A line of a cell ends where the next letter lies further left. Lines that went on in the next cell had no end there,
/// and those that were pieced together have too many.
void end_lines_of_cells(CPage& page) {
  const std::span<LETTER> letters = page.GetLetters().GetText();
  for (std::size_t i = 0; i < letters.size(); ++i) {
    const LETTER& letter = letters[i];
    if (letter.is_space() || !page.OCRZone(letter.zone).table) continue;
    const auto next = std::ranges::find_if_not(letters.subspan(i + 1), &LETTER::is_space);
    // Letters of a word that runs up the page share their baseline.
    const bool ends_line = next == letters.end() || next->zone != letter.zone || next->cell != letter.cell ||
                           (next->left < letter.left && next->baseline != letter.baseline);
    const std::span<LETTER> spaces(letters.begin() + static_cast<std::ptrdiff_t>(i) + 1, next);
    letters[i].ends.set(LetterEnd::Line, ends_line && spaces.empty());
    for (LETTER& space : spaces) {
      const bool is_last = &space == &spaces.back();
      space.ends.set(LetterEnd::Line, ends_line && is_last);
      space.space_count = !ends_line && is_last;
    }
  }
}

}  // namespace

void insert_tables(CPage& page, std::vector<FoundTable> tables, const Slant& slant) {
  constexpr int kTouching = 3;  // pixels
  if (tables.empty()) return;
  std::vector<I2BOX> taken;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (page.OCRZone(i).table) taken.push_back(slant.levelled(to_box(page.OCRZone(i).bounding_rect())));
  }
  std::ranges::stable_sort(tables, std::greater(), &FoundTable::filled);
  for (const FoundTable& table : tables) {
    I2BOX inside = table.box;
    inside.outset(-kTouching, -kTouching);
    if (std::ranges::any_of(taken, [&](const I2BOX& box) { return box.overlaps(inside); })) continue;
    insert_table(page, table, slant);
    taken.push_back(table.box);
  }
  SortLettersByCells(page);
  end_lines_of_cells(page);
}

}  // namespace tevk
