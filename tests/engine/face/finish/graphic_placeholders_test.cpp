/*
 * Checks where a picture gets its letter in the text of a page, and when it gets none. Each case
 * builds a page with zones and letters, hangs a picture region below a text region and runs
 * place_graphic_letters over that tree. The letters are then written out as a short string to
 * compare. For text the gap between words decides; for tables the cells below the picture do, and
 * these may be joined into one.
 */
#include "engine/face/finish/graphic_placeholders.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

#include "engine/model/regions/region.h"
#include "host/page/page.h"

namespace tevk {
namespace {

LETTER letter_at(char16_t code, const tagRECT& rect) {
  LETTER letter;
  letter.code = code;
  letter.set_box(rect);
  return letter;
}

/// The page's letters once a picture among its text has its place, '#' for it and '/' for line ends.
std::string text_with(CPage& page, const I2BOX& picture) {
  auto* text = new POLY_REGN;
  text->region_type = TEXT_REGN;
  auto* graphic = new POLY_REGN;
  graphic->region_type = PICTURE_REGN;
  graphic->box = picture;
  // The parent is set by hand as well as the child list, so the tree can be walked both ways.
  graphic->parent = text;
  text->children.append_at_end(graphic);
  DLIST<POLY_BASE> tree;
  tree.append_at_end(text);
  place_graphic_letters(page, tree, {});
  // The tree outlives the region, so it has to let go of it before the delete.
  tree.remove(text);
  delete text;

  std::string result;
  for (const LETTER& letter : page.GetLetters().GetText()) {
    // Line ends are asked for first, because their code is kSpaceCode and they would otherwise
    // show as blanks.
    result += letter.is_line_end() ? '/' : letter.code == kImageCode ? '#' : static_cast<char>(letter.code);
  }
  return result;
}

void add_zone(CPage& page, ZONETYPE type, const tagRECT& rect, std::vector<CELL_INFO> cells = {}) {
  CZone zone;
  zone.type = type;
  zone.SetRect(rect);
  if (!cells.empty()) zone.table = CTable{.cells = std::move(cells), .h_splitters = {}, .v_splitters = {}};
  page.InsertOCRZone(0, zone);
}

/// A page with two lines of words in one zone.
class TextPage : public CPage {
 public:
  TextPage() {
    load(CImage(1000, 1000, 1));
    add_zone(*this, WT_FLOW, {50, 50, 900, 900});
    for (const int top : {100, 200}) {
      add_word("ab", {100, top, 160, top + 40});
      add_word("cd", {300, top, 360, top + 40});
      // The line end has no width: it starts and stops at 360, where the last word ends.
      LETTER end = letter_at(kSpaceCode, {360, top, 360, top + 40});
      end.ends = LetterEnd::Line;
      GetLetters().AddLetter(end);
    }
  }

 private:
  void add_word(std::string_view text, tagRECT rect) {
    CLetterCont& letters = GetLetters();
    // A space goes between two words of one line; the first word of the page and a word after a
    // line end get none.
    if (letters.size() > 0 && !letters.GetText().back().is_line_end()) letters.AddSpace(rect.left, 1, false);
    // Shares the width out evenly: "ab" from 100 to 160 gives a letter from 100 to 130 and one
    // from 130 to 160.
    const int width = rect.width() / static_cast<int>(text.size());
    for (const char code : text) {
      rect.right = rect.left + width;
      letters.AddLetter(letter_at(static_cast<char16_t>(code), rect));
      rect.left = rect.right;
    }
  }
};

TEST(GraphicPlaceholders, StandBetweenTheWordsThatAPictureParts) {
  // The lines reach from 100 to 140 and from 200 to 240, with words from 100 to 160 and from 300
  // to 360. A picture from 200 to 260 fits the gap, one from 400 follows the last word but
  // precedes the line end, and one from 60 to 90 opens its line. At 8 pixels wide it gets no
  // letter.
  struct {
    I2BOX picture;
    std::string_view text;
  } const cases[] = {
      {{200, 95, 260, 145}, "ab # cd/ab cd/"}, {{400, 95, 460, 145}, "ab cd#/ab cd/"},
      {{60, 195, 90, 245}, "ab cd/#ab cd/"},   {{200, 95, 208, 145}, "ab cd/ab cd/"},  // too narrow
      {{200, 95, 260, 245}, "ab cd/ab cd/"},                                           // across two lines
      {{150, 95, 260, 145}, "ab cd/ab cd/"},                                           // over a letter
      {{200, 95, 260, 1000}, "ab cd/ab cd/"},                                          // beyond the zone
  };
  for (const auto& [picture, text] : cases) {
    TextPage page;
    EXPECT_EQ(text_with(page, picture), text) << picture.left;
  }
}

/// A table with a letter in its first and one in its last cell.
class TablePage : public CPage {
 public:
  explicit TablePage(std::vector<CELL_INFO> cells) {
    load(CImage(1000, 1000, 1));
    // The index and the two rectangles are taken before cells is moved into the zone.
    const auto last = static_cast<int32_t>(cells.size()) - 1;
    const tagRECT places[] = {cells.front().rect, cells.back().rect};
    add_zone(*this, WT_TABLE, {100, 100, 700, 500}, std::move(cells));
    for (const int i : {0, 1}) {
      // Cell rectangles count from the zone's corner at (100, 100), so 110 puts the letter 10
      // pixels inside its cell.
      const int left = 110 + places[i].left, top = 110 + places[i].top;
      LETTER letter = letter_at(i == 0 ? u'a' : u'b', {left, top, left + 20, top + 30});
      letter.cell = i == 0 ? 0 : last;
      GetLetters().AddLetter(letter);
      LETTER end = letter_at(kSpaceCode, {left + 20, top, left + 20, top + 30});
      end.cell = letter.cell;
      end.ends = Flags(LetterEnd::Line) | LetterEnd::Cell | LetterEnd::InCell;
      GetLetters().AddLetter(end);
    }
  }
  int cell_count() const { return static_cast<int>(OCRZone(0).table->cells.size()); }
};

TEST(GraphicPlaceholders, FillOneCellOfATable) {
  const std::vector<CELL_INFO> cells = {{.rect = {0, 0, 200, 200}},
                                        {.rect = {200, 0, 400, 200}},
                                        {.rect = {400, 0, 600, 200}},
                                        {.rect = {0, 200, 600, 400}}};
  // On the page the second and third cells reach from 300 to 700 and from 100 to 300, so the
  // picture lies within the two together and overlaps both.
  const I2BOX over_two_cells(320, 120, 680, 280);

  TablePage page(cells);
  EXPECT_EQ(text_with(page, over_two_cells), "a/#/b/");
  EXPECT_EQ(page.cell_count(), 3);
  EXPECT_EQ(to_box(page.OCRZone(0).table->cells[1].rect), I2BOX(200, 0, 600, 200));
  std::vector<int> cells_of_letters;
  for (const LETTER& letter : page.GetLetters().GetText()) cells_of_letters.push_back(letter.cell);
  // The picture and its line end take cell 1, and the letter b moves from cell 3 to 2 because two
  // cells became one.
  EXPECT_EQ(cells_of_letters, (std::vector{0, 0, 1, 1, 2, 2}));

  // Two tables whose middle cells can't be joined: in one a rule parts them, in the other the
  // third cell is 150 high and its neighbour 200.
  std::vector<CELL_INFO> ruled = cells, uneven = cells;
  ruled[1].side_styles[kRight] = SideStyle::Single;
  ruled[1].side_widths[kRight] = 2;
  uneven[2].rect.bottom = 150;
  const struct {
    const std::vector<CELL_INFO>& cells;
    // The first picture reaches over the cell with the letter a. The last one ends at 240, above
    // the short cell's bottom at 250, so the unequal heights alone keep it out.
    I2BOX picture;
  } unfit[] = {{cells, {120, 120, 480, 280}}, {ruled, over_two_cells}, {uneven, {320, 120, 680, 240}}};
  for (const auto& [table, picture] : unfit) {
    TablePage unchanged(table);
    EXPECT_EQ(text_with(unchanged, picture), "a/b/");
    EXPECT_EQ(unchanged.cell_count(), 4);
  }
}

}  // namespace
}  // namespace tevk
