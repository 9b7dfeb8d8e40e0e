#include "engine/tables/find_tables.h"

#include <algorithm>
#include <ranges>
#include <vector>

#include "engine/tables/open_tables.h"
#include "engine/tables/page_rules.h"
#include "engine/tables/parse_table.h"
#include "engine/tables/repeated_heads.h"
#include "engine/tables/table_proof.h"
#include "engine/tables/table_zones.h"
#include "engine/tables/text_rows.h"

namespace tevk {
namespace {

/// Whether the letters are those of the zones: a page that is located anew may still hold old ones.
bool are_letters_in_zones(const CPage& page) {
  return std::ranges::all_of(page.GetLetters().GetText(),
                             [&](const LETTER& letter) { return letter.zone < page.OCRZoneCount(); });
}

/// What stands in another grid is no name or head of this one.
std::vector<TextPiece> pieces_for(const RuledArea& area, const std::vector<RuledArea>& areas,
                                  const std::vector<TextPiece>& pieces) {
  std::vector<TextPiece> free;
  std::ranges::copy_if(pieces, std::back_inserter(free), [&](const TextPiece& piece) {
    return std::ranges::none_of(areas, [&](const RuledArea& other) {
      return other.is_grid() && other.box.contains(piece.box.centre()) && !other.box.overlaps(area.box);
    });
  });
  return free;
}

/// Forms and transcripts have rows and columns as well, but what stands beside these belongs to several of them.
bool is_form(const std::vector<TextPiece>& pieces) {
  return has_numbered_lines(text_rows(pieces, to_box({0, 0, INT16_MAX, INT16_MAX})));
}

/// The values of a chart may stand in rows and columns as well, and so may words that the rules of paper cut.
bool is_on_chart_or_paper(const TextPiece& piece, const std::vector<RuledArea>& areas, int letter_height) {
  constexpr int kMargin = 8;  // letter heights, for what its axes say
  return std::ranges::any_of(areas, [&](const RuledArea& area) {
    I2BOX box = area.box;
    box.outset(kMargin * letter_height, kMargin * letter_height / 2);
    return box.contains(piece.box.centre());
  });
}

/// Who tells a table by its text leaves out the border that is drawn round it.
I2BOX with_border(const I2BOX& table, const std::vector<RuledArea>& areas, const std::vector<TextPiece>& pieces) {
  for (const RuledArea& area : areas) {
    const auto is_others = [&](const TextPiece& piece) {
      return area.box.contains(piece.box.centre()) && !table.contains(piece.box.centre());
    };
    if (area.is_grid() && area.box.contains(table) && std::ranges::none_of(pieces, is_others)) return area.box;
  }
  return table;
}

/// Those that rules tell.
std::vector<FoundTable> ruled_tables(const RuleLines& rules, const std::vector<TextPiece>& pieces, int letter_height) {
  std::vector<FoundTable> tables;
  const std::vector<RuledArea> areas = ruled_areas(rules, pieces, letter_height);
  for (const RuledArea& area : areas) {
    const std::vector<TextPiece> own = pieces_for(area, areas, pieces);
    for (const RuledArea& part : part_at_heads(area, own, letter_height)) {
      if (auto table = parse_table(part, own, letter_height)) tables.push_back(std::move(*table));
    }
  }
  return tables;
}

/// Gives a table another box, to which its outer cells reach.
void fit_to(FoundTable& found, const I2BOX& box) {
  const auto moved = [](int side, int size, int shift, int new_size) {
    return side == 0 ? 0 : side == size ? new_size : std::clamp(side + shift, 0, new_size);
  };
  const auto x = [&](int side) { return moved(side, found.box.width(), found.box.left - box.left, box.width()); };
  const auto y = [&](int side) { return moved(side, found.box.height(), found.box.top - box.top, box.height()); };
  for (tagRECT& cell : found.table.cells | std::views::transform(&CELL_INFO::rect)) {
    cell = {x(cell.left), y(cell.top), x(cell.right), y(cell.bottom)};
  }
  for (TableSplitter& rule : found.table.h_splitters) rule = {y(rule.position), x(rule.from), x(rule.to)};
  for (TableSplitter& rule : found.table.v_splitters) rule = {x(rule.position), y(rule.from), y(rule.to)};
  found.box = box;
}

/// What would be found in a marked area that nobody had marked, if it has nearly all of the text there.
std::optional<FoundTable> search_marked(const RuledArea& marked, const std::vector<TextPiece>& pieces,
                                        int letter_height) {
  std::vector<FoundTable> tables = ruled_tables(marked.rules, pieces, letter_height);
  std::ranges::move(open_tables({pieces}, letter_height), std::back_inserter(tables));
  for (FoundTable& table : tables) {
    const auto is_inside = [&](const TextPiece& piece) { return table.box.contains(piece.box.centre()); };
    if (10 * std::ranges::count_if(pieces, is_inside) < 9 * std::ssize(pieces)) continue;
    fit_to(table, marked.box);
    return std::move(table);
  }
  return {};
}

/// The tables of zones that a caller marked as such, with the rules inside them.
std::vector<FoundTable> told_tables(const CPage& page, const std::vector<TextPiece>& pieces, const RuleLines& rules,
                                    const Slant& slant, int letter_height) {
  std::vector<FoundTable> tables;
  for (int zone = 0; zone < page.OCRZoneCount(); ++zone) {
    if (page.OCRZone(zone).type != WT_TABLE || page.OCRZone(zone).table) continue;
    RuledArea area{slant.levelled(to_box(page.OCRZone(zone).bounding_rect())), rules};
    if (page.OCRZone(zone).user_zone_index < 0) {
      area.box = with_border(area.box, ruled_areas(rules, pieces, letter_height), pieces);
    }
    const I2BOX& box = area.box;
    std::vector<TextPiece> own;
    std::ranges::copy_if(pieces, std::back_inserter(own),
                         [&](const TextPiece& piece) { return box.contains(piece.box.centre()); });
    std::erase_if(area.rules.levels, [&](const RuleLine& rule) {
      return rule.place < box.top || rule.place > box.bottom || rule.to <= box.left || rule.from >= box.right;
    });
    std::erase_if(area.rules.uprights, [&](const RuleLine& rule) {
      return rule.place < box.left || rule.place > box.right || rule.to <= box.top || rule.from >= box.bottom;
    });
    std::optional<FoundTable> table;
    if (page.OCRZone(zone).user_zone_index >= 0) table = search_marked(area, own, letter_height);
    if (!table) table = parse_told_table(area, own, letter_height);
    if (table) tables.push_back(std::move(*table));
  }
  return tables;
}

/// Leaves out the text of zones that a caller marked as text or as a form.
std::vector<TextPiece> open_pieces(const CPage& page, std::vector<TextPiece> pieces) {
  std::erase_if(pieces, [&page, letters = page.GetLetters().GetText()](const TextPiece& piece) {
    const int user_zone = page.OCRZone(letters[piece.first].zone).user_zone_index;
    if (user_zone < 0 || user_zone >= page.UserZoneCount()) return false;
    const ZONETYPE type = page.UserZone(user_zone).type;
    return type != WT_AUTO && type != WT_TABLE;
  });
  return pieces;
}

}  // namespace

RECERR TableParse(CPage& page, bool only_marked) {
  const int letter_height = usual_letter_height(page);
  if (letter_height == 0 || !are_letters_in_zones(page)) return 0;
  const Slant slant = slant_of(page.GetLetters().GetText());
  std::vector<TextPiece> all = text_pieces(page, slant);
  const RuleLines rules = rule_lines(page, slant, all, letter_height);
  const std::vector<FoundTable> told = told_tables(page, all, rules, slant, letter_height);
  insert_tables(page, told, slant);
  if (only_marked) return 0;
  // The letters of tables have been put in another order.
  const std::vector<TextPiece> pieces = open_pieces(page, told.empty() ? std::move(all) : text_pieces(page, slant));
  if (!is_form(pieces)) insert_tables(page, ruled_tables(rules, pieces, letter_height), slant);
  return 0;
}

RECERR FindNonGriddedTables(CPage& page) {
  const int letter_height = usual_letter_height(page);
  if (letter_height == 0 || !are_letters_in_zones(page)) return 0;
  const std::span<const LETTER> letters = page.GetLetters().GetText();
  const Slant slant = slant_of(letters);
  const std::vector<TextPiece> pieces = open_pieces(page, text_pieces(page, slant));
  if (is_form(pieces)) return 0;
  std::vector<RuledArea> areas = ruled_areas(rule_lines(page, slant, pieces, letter_height), pieces, letter_height);
  std::erase_if(areas, [&](const RuledArea& area) { return !is_chart_or_paper(area, pieces, letter_height); });
  std::vector<std::vector<TextPiece>> zones(page.OCRZoneCount());
  for (const TextPiece& piece : pieces) {
    const int zone = letters[piece.first].zone;
    if (!page.OCRZone(zone).table && !is_on_chart_or_paper(piece, areas, letter_height)) zones[zone].push_back(piece);
  }
  insert_tables(page, open_tables(zones, letter_height), slant);
  return 0;
}

}  // namespace tevk
