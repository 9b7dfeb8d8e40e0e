/*
 * Prints the findings of a page to standard output, one record a line, each led by a word that
 * tells its kind. Boxes are held in the coordinates of the prepared page and turned to those of
 * the scan just before they are printed. Zones, cells and words draw on the same sequence of
 * letters, picking theirs by zone and cell number or by the gaps between words. So the full layout
 * needs a page that was read, while the listing of zones alone asks the engine for its line
 * counts.
 */
#include "tools/tevk/layout.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <string>
#include <vector>

#include "engine/face/exports.h"
#include "host/base/host_settings.h"
#include "host/page/page.h"
#include "host/page/slant.h"
#include "host/text/utf8.h"
#include "tools/tevk/colour_text.h"

namespace tevk {
namespace {

const char* type_name(ZONETYPE type) {
  switch (type) {
    case WT_TABLE:
      return "table";
    case WT_GRAPHIC:
      return "graphic";
    case WT_FORM:
      return "form";
    case WT_VERTTEXT:
    case WT_LEFTTEXT:
    case WT_RIGHTTEXT:
      return "vertical";
    default:
      return "text";
  }
}

/// A letter for each side, from the left one round: none, single, double.
std::string side_letters(const CELL_INFO& frame) {
  std::string letters;
  // The number of the style picks the letter, so it has to stay within 0 to 2 and in the order
  // none, single, double.
  for (const SideStyle style : frame.side_styles) letters += "-sd"[static_cast<int>(style)];
  return letters;
}

std::string sides_text(const tagRECT& box) {
  std::string text;
  for (const int side : {box.left, box.top, box.right, box.bottom}) {
    text += (text.empty() ? "" : " ") + std::to_string(side);
  }
  return text;
}

std::string box_text(const CPage& page, const tagRECT& box) { return sides_text(page.box_on_scan(box)); }

/// Of a zone or a part of one. Where the scan lies askew, their corners reach beyond their text.
std::string zone_box_text(const CPage& page, int index, const tagRECT& box) {
  // A page without slope needs no correction, and a table keeps its full box because its edges
  // matter more than its letters.
  if (page.GetActSlope() == 0 || page.OCRZone(index).type == WT_TABLE) return box_text(page, box);
  I2BOX text;
  for (const LETTER& letter : page.GetLetters().GetText()) {
    // The centre decides, so a letter that sticks out a little over the edge of a part still
    // counts, and one that merely reaches in doesn't.
    const bool is_inside = letter.zone == index && !letter.is_space() && to_box(box).contains(letter.box().centre());
    // Each letter is turned to the scan by itself and joined there. Turning the joined box instead
    // would bring back the empty corners.
    if (is_inside) text |= to_box(page.box_on_scan(to_rect(letter.box())));
  }
  // A zone without letters, such as a picture, or any zone before reading, falls back on its own
  // box.
  return text.is_empty() ? box_text(page, box) : sides_text(to_rect(text));
}

void print_page(const CPage& page) {
  std::printf("page %d %s\n", page.GetPageNumber() + 1, page.GetPathName().c_str());
}

void print_zone(const CPage& page, int index, int lines) {
  const CZone& zone = page.OCRZone(index);
  std::printf("zone %d %s %s %d\n", index, type_name(zone.type),
              zone_box_text(page, index, zone.bounding_rect()).c_str(), lines);
}

std::string text_of_cell(CPage& page, int zone, int cell) {
  std::u16string text;
  for (const LETTER& letter : page.GetLetters().GetText()) {
    if (letter.zone != zone || letter.cell != cell) continue;
    // A space is taken only after something that isn't one, which drops leading spaces and merges
    // runs. With the last one removed below, \"_a__b_\", where _ is a space, becomes \"a b\".
    if (!letter.is_space() || (!text.empty() && text.back() != kSpaceCode)) text += letter.code;
  }
  if (text.ends_with(kSpaceCode)) text.pop_back();
  return utf8_from_utf16(text);
}

// The zone must have a table, which print_layout checks first. The places, the cells of the table
// and the cell numbers in the letters share one order, so a single index serves all three.
void print_table(CPage& page, int index) {
  const CZone& zone = page.OCRZone(index);
  const CTable& table = *zone.table;
  const std::vector<CellPlace> places = cell_places(table);
  int rows = 0, columns = 0;
  for (const CellPlace& place : places) {
    // The size follows from the cell that reaches furthest: one in row 2 that spans 2 rows makes
    // the table at least 4 rows high.
    rows = std::max(rows, place.row + place.rows);
    columns = std::max(columns, place.column + place.columns);
  }
  std::printf("table %d %s %d %d\n", index, box_text(page, zone.bounding_rect()).c_str(), rows, columns);
  for (std::size_t i = 0; i < places.size(); ++i) {
    const std::string box = box_text(page, cell_on_page(zone, table.cells[i].rect));
    std::printf("cell %d %d %d %d %d %s %s\n", index, places[i].row, places[i].column, places[i].rows,
                places[i].columns, box.c_str(), text_of_cell(page, index, static_cast<int>(i)).c_str());
    if (retain_colour != 0) std::printf("cell-colour %s %s\n", box.c_str(), colour_text(table.cells[i].colour).c_str());
  }
}

/// Bold, italic and so on, with commas between; the size is the height of capitals in pixels of the file.
std::string attributes_of(const CPage& page, std::span<const LETTER> word) {
  // An attribute is named when more letters have it than have its opposite; letters with neither
  // don't vote, and a tie names nothing. Three bold letters, two regular ones and one unmarked
  // give \"bold,\".
  const auto count = [word](LetterStyle style) {
    return std::ranges::count_if(word, [style](const LETTER& letter) { return letter.style.has(style); });
  };
  constexpr struct {
    LetterStyle style;
    LetterStyle opposite;
    const char* name;
  } kAttributes[] = {
      {LetterStyle::Bold, LetterStyle::Regular, "bold,"},
      {LetterStyle::Italic, LetterStyle::Upright, "italic,"},
      {LetterStyle::Serif, LetterStyle::SansSerif, "serif,"},
      {LetterStyle::SansSerif, LetterStyle::Serif, "sans,"},
      {LetterStyle::FixedPitch, LetterStyle::Proportional, "fixed,"},
  };
  std::string text;
  for (const auto& [style, opposite, name] : kAttributes) {
    if (count(style) > count(opposite)) text += name;
  }
  // Underlining has no opposite style to count against, so it needs more than half of all letters:
  // three of four, not two.
  if (2 * count(LetterStyle::Underlined) > std::ssize(word)) text += "underlined,";
  // The first one may be a full capital.
  if (2 * count(LetterStyle::SmallCapital) >= std::ssize(word)) text += "small-capitals,";
  // The font size is laid down as an upright stroke on the prepared page, and its ends are turned
  // to the scan. Their distance stays right when the scan is askew: ends at (100, 200) and (109,
  // 240) are 41 apart. The size comes from the middle letter, so the word mustn't be empty.
  const F4COORD top = page.TransPre2Or({0, 0});
  const F4COORD foot = page.TransPre2Or({0, static_cast<float>(word[word.size() / 2].font_size)});
  return text + "size=" + std::to_string(std::lround(std::hypot(foot.x - top.x, foot.y - top.y)));
}

void print_words(const CPage& page) {
  const std::span<const LETTER> letters = page.GetLetters().GetText();
  // A picture among the letters parts words just as a space does, and isn't printed itself.
  const auto is_between_words = [](const LETTER& letter) { return letter.is_space() || letter.code == kImageCode; };
  for (auto start = letters.begin(); start != letters.end();) {
    start = std::find_if_not(start, letters.end(), is_between_words);
    const auto end = std::find_if(start, letters.end(), is_between_words);
    // Both can be equal only at the end of the letters, when nothing but gaps was left; without
    // this an empty word would be printed.
    if (start == end) break;
    I2BOX box;
    std::u16string text;
    for (const LETTER& letter : std::span(start, end)) {
      box |= letter.box();
      text += letter.code;
    }
    const CLetterCont& colours = page.GetLetters();
    // The first letter stands for the whole word in both colours, while the attributes are counted
    // over all its letters.
    std::printf("word %s %s %s %s %s\n", box_text(page, to_rect(box)).c_str(),
                colour_text(colours.FGColour(*start)).c_str(), colour_text(colours.BGColour(*start)).c_str(),
                attributes_of(page, {start, end}).c_str(), utf8_from_utf16(text).c_str());
    start = end;
  }
}

}  // namespace

void print_zones(CPage& page) {
  print_page(page);
  // A negative answer of the engine is printed as no lines.
  for (int i = 0; i < page.OCRZoneCount(); ++i) print_zone(page, i, std::max(0, GetLineNumber(&page, i)));
}

void print_layout(CPage& page) {
  print_page(page);
  const std::span<const LETTER> letters = page.GetLetters().GetText();
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    // Lines are counted by the letters that end them, so a zone without letters has none.
    const auto ends_line = [i](const LETTER& letter) { return letter.zone == i && letter.is_line_end(); };
    print_zone(page, i, static_cast<int>(std::ranges::count_if(letters, ends_line)));
    const std::span<const tagRECT> parts = page.OCRZone(i).rects();
    for (const tagRECT& part : parts) {
      // A zone of one rectangle gets no part line, as its box was just printed.
      if (parts.size() > 1) std::printf("part %d %s\n", i, zone_box_text(page, i, part).c_str());
    }
    if (page.OCRZone(i).table) print_table(page, i);
  }
  for (int i = 0; i < page.FrameCount(); ++i) {
    const CELL_INFO& frame = page.Frame(i);
    std::printf("frame %d %s %s\n", i, box_text(page, frame.rect).c_str(), side_letters(frame).c_str());
  }
  for (int i = 0; i < page.LineCount(); ++i) {
    const RLINE& line = page.Line(i);
    std::printf("line %d %s %s %d\n", i, told_style(line.style, "single"),
                box_text(page, {line.x1, line.y1, line.x2, line.y2}).c_str(), line.width);
  }
  int bullets = 0;
  for (const LETTER& letter : letters) {
    // The numbers count bullets, not letters. The words below don't leave bullets out, so the same
    // sign can be printed there again.
    if (!letter.marks.has(LetterMark::Bullet)) continue;
    std::printf("bullet %d %s %s\n", bullets++, box_text(page, to_rect(letter.box())).c_str(),
                utf8_from_utf16({&letter.code, 1}).c_str());
  }
  print_words(page);
}

}  // namespace tevk
