/*
 * Builds pages of letters and rules by hand and checks what the table finder takes for tables and
 * how it splits them into cells. Sheet puts down texts and rules, then its find_tables() gives
 * each zone a box round its letters and runs TableParse before FindNonGriddedTables. tables_on()
 * tells the outcome as sizes and the text of one cell. A long list sets real tables beside pages
 * that only look like them. The tests after it cover heads that run upwards, zones marked by a
 * caller, and the zones and letters around a table.
 */
#include "engine/tables/find_tables.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace tevk {
namespace {

constexpr int kLetterWidth = 12, kLetterHeight = 20, kRow = 40;

/// A page on which letters and rules are put. Each text is a line of its own.
class Sheet {
 public:
  // A slope of 0 keeps the page straight. Otherwise texts and rules are turned by the same small
  // angle and so still fit each other.
  explicit Sheet(double slope) : slope_(slope) {}

  /// What follows stands in a new zone.
  void zone() { ++zone_; }
  void text(int x, int y, std::u16string_view text) {
    for (const char16_t code : text) {
      LETTER letter;
      letter.code = code;
      letter.zone = static_cast<uint16_t>(zone_);
      // At a slope of 0.017 a letter at 1000, 100 goes to 998, 117: left by 0.017 * 100 and down
      // by 0.017 * 1000.
      letter.left = static_cast<uint16_t>(std::lround(x - slope_ * y));
      letter.baseline = static_cast<uint16_t>(std::lround(y + slope_ * x));
      letter.width = kLetterWidth - 2;
      // A space has no height, so its top lies on the base line.
      letter.height = code == kSpaceCode ? 0 : kLetterHeight;
      letter.top = letter.baseline - letter.height;
      letter.font_size = 28;
      letter.space_count = code == kSpaceCode;
      page.GetLetters().AddLetter(letter);
      x += kLetterWidth;
    }
    page.GetLetters().AddLineEnd();
  }
  /// Runs up from a place, as heads of narrow columns do.
  void text_up(int x, int y, std::u16string_view text) {
    int bottom = y;
    for (const char16_t code : text) {
      LETTER letter;
      letter.code = code;
      letter.zone = static_cast<uint16_t>(zone_);
      letter.height = kLetterWidth - 2;
      // On its side the height of a letter becomes its width, so the tall 'l' is 20 wide and the
      // others 16.
      letter.width = code == u'l' ? kLetterHeight : kLetterHeight - 4;
      // The right edges are level at x + 20, as that is where the base line of turned letters
      // lies. The left edge of an 'l' therefore stands out.
      letter.left = static_cast<uint16_t>(x + kLetterHeight - letter.width);
      letter.top = static_cast<uint16_t>(bottom - letter.height);
      // All letters keep the place where the word began as their base line, while their tops go up
      // by 12 each. The slope of the sheet isn't used here.
      letter.baseline = static_cast<uint16_t>(y);
      letter.font_size = 28;
      page.GetLetters().AddLetter(letter);
      bottom -= kLetterWidth;
    }
    page.GetLetters().AddLineEnd();
  }
  void row(int y, const std::vector<std::pair<int, std::u16string_view>>& entries) {
    for (const auto& [x, entry] : entries) text(x, y, entry);
  }
  void rule(int x1, int y1, int x2, int y2) {
    const auto down = [&](int x, int y) { return static_cast<int>(std::lround(y + slope_ * x)); };
    const auto left = [&](int x, int y) { return static_cast<int>(std::lround(x - slope_ * y)); };
    RLINE line;
    line.x1 = left(x1, y1);
    line.y1 = down(x1, y1);
    line.x2 = left(x2, y2);
    line.y2 = down(x2, y2);
    page.AppendLine(line);
  }
  void grid(const std::vector<int>& xs, const std::vector<int>& ys) {
    // Upright rules are added first, then level ones. Callers that pick a line by its index rely
    // on this order.
    for (const int x : xs) rule(x, ys.front(), x, ys.back());
    for (const int y : ys) rule(xs.front(), y, xs.back(), y);
  }
  void find_tables() {
    for (int i = 0; i <= zone_; ++i) {
      I2BOX box;
      for (const LETTER& letter : page.GetLetters().GetText()) {
        // The zone covers just its letters, so rules may reach beyond it, and names that stand
        // outside a grid are still in it.
        if (letter.zone == i) box |= letter.box();
      }
      CZone zone;
      zone.SetRect(to_rect(box));
      page.InsertOCRZone(i, zone);
    }
    TableParse(page);
    FindNonGriddedTables(page);
  }

  CPage page;

 private:
  double slope_;
  int zone_ = 0;
};

/// "ROWSxCOLUMNS TEXT" for each table, with the text of one cell.
std::string tables_on(CPage& page, int row, int column) {
  std::string told;
  for (int zone = 0; zone < page.OCRZoneCount(); ++zone) {
    // Zones without a table are passed over, so a page without tables gives an empty string.
    if (!page.OCRZone(zone).table) continue;
    const std::vector<CellPlace> places = cell_places(*page.OCRZone(zone).table);
    int rows = 0, columns = 0;
    std::string text;
    for (std::size_t i = 0; i < places.size(); ++i) {
      // A cell may span several rows or columns, so the size of the table is the farthest end of
      // any cell.
      rows = std::max(rows, places[i].row + places[i].rows);
      columns = std::max(columns, places[i].column + places[i].columns);
      if (places[i].row != row || places[i].column != column) continue;
      for (const LETTER& letter : page.GetLetters().GetText()) {
        // The number in a letter is the index of its cell in `places`. Spaces are left out, so
        // "Harbour fees" is told as "Harbourfees".
        if (letter.zone == zone && letter.cell == static_cast<int>(i) && !letter.is_space())
          text += static_cast<char>(letter.code);
      }
    }
    told += (told.empty() ? "" : ", ") + std::to_string(rows) + "x" + std::to_string(columns) + " " + text;
  }
  return told;
}

void put_paragraph(Sheet& sheet, int x, int y, int lines) {
  // The lines are as far apart as the rows of the tables, so spacing alone can't tell text from a
  // table.
  for (int i = 0; i < lines; ++i) sheet.text(x, y + i * kRow, u"the ferry leaves when the tide allows it");
}

void put_prices(Sheet& sheet, int y) {
  sheet.row(y, {{100, u"Rope"}, {400, u"12.50"}, {600, u"3"}});
  sheet.row(y + kRow, {{100, u"Paint"}, {400, u"8.20"}, {600, u"14"}});
  sheet.row(y + 2 * kRow, {{100, u"Nails"}, {400, u"0.95"}, {600, u"200"}});
}

void double_rule_with_ticks(Sheet& sheet) {
  sheet.row(80, {{100, u"Rope"}, {400, u"Paint"}, {600, u"Nails"}});
  // The rules and ticks cross like a grid of three columns, but its only row is 8 high, too low
  // for letters of 20.
  for (const int y : {120, 128}) sheet.rule(100, y, 700, y);
  for (const int x : {100, 300, 500, 700}) sheet.rule(x, 108, x, 140);
}

void grid_with_merged_head(Sheet& sheet) {
  sheet.grid({100, 300, 500, 700}, {100, 200, 250, 300});
  sheet.page.DeleteLine(1);
  sheet.rule(300, 200, 300, 300);
  sheet.row(160, {{110, u"Harbours"}, {510, u"Boats"}});
  sheet.row(235, {{110, u"North"}, {310, u"Quay"}, {510, u"12"}});
  sheet.row(285, {{110, u"South"}, {310, u"Pier"}, {510, u"7"}});
}

void names_beside_grid(Sheet& sheet) {
  // The grid begins at 300, but the names at 100 belong to its rows and must become a column of
  // their own.
  sheet.grid({300, 450, 600}, {100, 150, 200, 250});
  sheet.row(135, {{100, u"Monday"}, {310, u"7"}, {460, u"9"}});
  sheet.row(185, {{100, u"Tuesday"}, {310, u"6"}, {460, u"8"}});
  sheet.row(235, {{100, u"Friday"}, {310, u"5"}, {460, u"3"}});
}

/// Two frames, each round several columns and all rows; names and heads stand outside of them.
void frames_round_groups(Sheet& sheet) {
  // The frames have no rules inside, so rows and columns have to come from the text: a head and
  // five rows, and one column of names with two in each frame.
  sheet.grid({300, 700}, {110, 360});
  sheet.grid({720, 1120}, {110, 360});
  sheet.row(100, {{330, u"2011"}, {530, u"2012"}, {750, u"2013"}, {950, u"2014"}});
  const std::u16string_view names[] = {u"Boats", u"Ropes", u"Sails", u"Masts", u"Crews"};
  for (int i = 0; i < 5; ++i) {
    const int y = 150 + i * kRow;
    sheet.row(y, {{100, names[i]}, {330, u"12.5"}, {530, u"8.2"}, {750, u"14.1"}, {950, u"9.5"}});
  }
}

void signs_of_currency(Sheet& sheet) {
  // The signs stand in the first row only and far from their numbers. They must join the column of
  // the number, which makes three columns and not five.
  sheet.row(100, {{100, u"Rope"}, {380, u"$"}, {480, u"12.50"}, {680, u"$"}, {800, u"3.10"}});
  sheet.row(140, {{100, u"Paint"}, {480, u"18.20"}, {800, u"1.40"}});
  sheet.row(180, {{100, u"Nails"}, {480, u"10.95"}, {800, u"2.00"}});
}

void statement_with_texts_of_two_lines(Sheet& sheet) {
  for (const int y : {100, 180, 260, 340}) {
    sheet.row(y, {{100, u"02.03."}, {300, u"Harbour fees"}, {700, u"12.50"}});
    // The second line is 28 below the first, while entries are 80 apart. It must go into the cell
    // above it and not begin a row.
    sheet.text(300, y + 28, u"and ropes");
  }
}

/// Cells of one to three lines, without numbers and rules.
void faults_and_remedies(Sheet& sheet) {
  const std::u16string_view codes[] = {u"ropes", u"sails", u"masts", u"oars", u"tides"};
  for (int i = 0; i < 5; ++i) {
    const int y = 100 + i * 110;
    sheet.row(y, {{100, codes[i]}, {220, u"worn by quay"}, {440, u"ask the harbour master"}});
    // The last column gets 0, 1, 2, 0 and 1 further lines, so the cells of a row end at different
    // heights.
    for (int line = 1; line <= i % 3; ++line)
      sheet.text(440, y + line * 28, u"whether others can be had from his stores");
  }
}

void underlined_words_in_grid(Sheet& sheet) {
  sheet.grid({90, 350, 700}, {60, 160, 260});
  sheet.row(100, {{100, u"Harbour"}, {400, u"North Quay"}});
  // The rules are as long as the words above them: 7 letters of 12 reach from 100 to 184. They
  // must not be taken for borders of cells.
  sheet.rule(100, 106, 184, 106);
  sheet.rule(400, 106, 520, 106);
  sheet.text(400, 140, u"and the old pier");
  sheet.row(200, {{100, u"Boats"}, {400, u"twelve"}});
}

void two_tables_between_levels(Sheet& sheet) {
  // Both tables are in the first zone, though a paragraph in a zone of its own stands between
  // them. They must come out as two.
  for (const int y : {100, 600}) {
    for (const int rule : {y, y + 50, y + 180}) sheet.rule(90, rule, 700, rule);
    sheet.row(y + 35, {{100, u"Goods"}, {400, u"Price"}, {600, u"Count"}});
    put_prices(sheet, y + 85);
  }
  sheet.zone();
  put_paragraph(sheet, 100, 360, 4);
}

/// With the same columns, a title between them, and a rule below the heads or none.
void tables_with_the_same_heads(Sheet& sheet, bool is_ruled) {
  for (const int y : {100, 300}) {
    sheet.row(y, {{100, u"Goods"}, {400, u"Price"}, {600, u"Count"}});
    if (is_ruled) sheet.rule(90, y + 10, 700, y + 10);
    put_prices(sheet, y + kRow);
  }
  // The title is one row below the last price, at 220, and one above the next heads, at 300. The
  // spacing runs on evenly, so only the text shows where a new table begins.
  sheet.text(100, 260, u"Harbour");
}

void framed_head_above_levels(Sheet& sheet) {
  // The frame is a grid of a single cell. It must become the first row of the table below and get
  // that table's columns.
  sheet.grid({90, 700}, {100, 150});
  for (const int rule : {190, 230, 270}) sheet.rule(90, rule, 700, rule);
  sheet.row(135, {{100, u"Goods"}, {400, u"Price"}, {600, u"Count"}});
  put_prices(sheet, 180);
}

void heading_without_rule_in_grid(Sheet& sheet) {
  sheet.grid({90, 390, 590, 700}, {100, 180, 220, 260, 300});
  sheet.row(130, {{100, u"Goods"}, {400, u"Price"}, {600, u"Count"}});
  // This stands in the same ruled row as the heads, from 100 to 180. It must get a row of its own,
  // so four ruled rows give five.
  sheet.text(100, 170, u"Stores");
  put_prices(sheet, 210);
}

void heads_as_close_as_words(Sheet& sheet) {
  for (const int rule : {60, 110, 310}) sheet.rule(90, rule, 560, rule);
  // Both years are put as one text. The second begins at 400 + 6 * 12 = 472, right above the last
  // column, and so must be split off.
  sheet.row(95, {{100, u"Goods"}, {400, u"2012A 2013E"}});
  for (int y = 140; y < 310; y += kRow) sheet.row(y, {{100, u"Rope"}, {412, u"8.20"}, {472, u"1950"}});
}

void account_with_blank_line(Sheet& sheet) {
  put_prices(sheet, 100);
  // The second block begins at 260, which leaves out one line at 220. So small a gap must not part
  // the table.
  put_prices(sheet, 100 + 4 * kRow);
}

void text_in_columns(Sheet& sheet) {
  put_paragraph(sheet, 100, 100, 12);
  sheet.zone();
  put_paragraph(sheet, 700, 100, 12);
}

void box_round_text(Sheet& sheet) {
  sheet.grid({80, 620}, {60, 600});
  put_paragraph(sheet, 100, 100, 12);
}

void text_on_squared_paper(Sheet& sheet) {
  // The squares are 100 wide and the lines of text 40 apart, so the text runs across the rules
  // without regard to them.
  sheet.grid({10, 110, 210, 310, 410, 510, 610}, {50, 150, 250, 350, 450, 550, 650});
  put_paragraph(sheet, 100, 100, 12);
}

/// Its rules go on to the edges of the page.
void words_on_lined_paper(Sheet& sheet) {
  // The words are as regular as in words_in_box(), which is a table. Here no rule bounds them at
  // the sides.
  for (const int y : {60, 110, 320}) sheet.rule(10, y, 1400, y);
  sheet.row(100, {{400, u"Who"}, {700, u"What"}, {1000, u"Where"}});
  for (int y = 150; y < 310; y += kRow) sheet.row(y, {{400, u"Ann"}, {700, u"ropes"}, {1000, u"quay"}});
}

void text_beside_prices_between_levels(Sheet& sheet) {
  for (const int y : {60, 110, 600}) sheet.rule(90, y, 1000, y);
  put_paragraph(sheet, 100, 100, 12);
  sheet.zone();
  // The prices stand level with the first two lines of a paragraph that goes on below them, so the
  // rules enclose no common rows.
  for (const int y : {100, 140}) sheet.row(y, {{700, u"Rope"}, {900, u"12.50"}});
}

/// A heading in the left one lies level with a line of the right one.
void two_lists_of_prices(Sheet& sheet) {
  const std::u16string_view dishes[] = {u"Soup", u"Trout", u"Salad", u"Cheese", u"Bread", u"Olives", u"Lemons"};
  for (int i = 0; i < 4; ++i) sheet.text(100, 100 + i * kRow, dishes[i]);
  sheet.zone();
  for (int i = 0; i < 4; ++i) sheet.text(400, 100 + i * kRow, u"4.50");
  sheet.zone();
  // It lies level with the sixth dish on the right, at 110 + 5 * 38 = 300. That must neither join
  // the two lists nor add a row to one.
  sheet.text(250, 300, u"Fish");
  sheet.zone();
  for (int i = 0; i < 7; ++i) sheet.text(700, 110 + i * 38, dishes[i]);
  sheet.zone();
  for (int i = 0; i < 7; ++i) sheet.text(1000, 110 + i * 38, u"7.20");
}

void words_in_box(Sheet& sheet) {
  // Unlike on lined paper, the box ends the rules at both sides, so the same kind of words is a
  // table here.
  sheet.grid({80, 900}, {60, 110, 320});
  sheet.row(100, {{100, u"Who"}, {400, u"What"}, {700, u"Where"}});
  for (int y = 150; y < 310; y += kRow) sheet.row(y, {{100, u"Ann"}, {400, u"ropes"}, {700, u"quay"}});
}

/// Both in one border, a rule between them, and lines to write on.
void advertisement_with_coupon(Sheet& sheet) {
  sheet.grid({80, 900}, {60, 320, 560});
  for (int y = 100; y < 300; y += kRow) sheet.row(y, {{100, u"songs of old"}, {550, u"sung by three"}});
  const std::u16string_view labels[] = {u"Name", u"Street", u"Town", u"Country"};
  for (int i = 0; i < 4; ++i) {
    const int y = 370 + i * kRow;
    sheet.row(y, {{100, u"by return mail"}, {550, labels[i]}});
    // These are lines to write on. With the border and the two columns of text they look much like
    // a grid.
    sheet.rule(700, y, 880, y);
  }
}

void list_of_contents(Sheet& sheet) {
  int page = 3;
  for (int y = 100; y < 500; y += kRow, page += 7) {
    // The number only picks one of four texts by its range: 3 gives "3", 10 and 17 give "12", 24
    // to 38 give "31" and later ones "58".
    sheet.row(y, {{100, u"Of boats and their crews"},
                  {700, page < 10   ? u"3"
                        : page < 20 ? u"12"
                        : page < 40 ? u"31"
                                    : u"58"}});
  }
}

/// Its dots were found as lines.
void list_with_leaders(Sheet& sheet) {
  const std::u16string_view pages[] = {u"3", u"12", u"31", u"58"};
  for (int i = 0; i < 4; ++i) {
    const int y = 100 + i * kRow;
    sheet.row(y, {{100, u"Of boats and their crews"}, {700, pages[i]}});
    sheet.rule(400, y - 2, 690, y - 2);
    // Each pass adds exactly one line, so line i is the one just put down. It is changed in a copy
    // and written back.
    RLINE leader = sheet.page.Line(i);
    leader.style = PageLineStyle::Dotted;
    sheet.page.SetLine(i, leader);
  }
}

void chart(Sheet& sheet) {
  sheet.grid({200, 700}, {100, 200, 300, 400, 500});
  const std::u16string_view steps[] = {u"40", u"30", u"20", u"10", u"0"};
  // The numbers are centred on the level lines, at 100, 200 and so on, and not between them. They
  // are the steps of an axis, not heads of rows.
  for (int i = 0; i < 5; ++i) sheet.text(150, 110 + 100 * i, steps[i]);
  sheet.row(160, {{250, u"31"}, {450, u"36"}, {600, u"35"}});
  sheet.row(260, {{250, u"North"}, {450, u"South"}, {600, u"East"}});
}

void form(Sheet& sheet) {
  const std::u16string_view numbers[] = {u"7", u"8", u"9", u"10", u"11", u"12", u"13", u"14"};
  sheet.grid({90, 150, 600, 700}, {70, 110, 150, 190, 230, 270, 310, 350, 390});
  // The grid has three full columns and would pass for a table. The first column holds running
  // line numbers, which come again before the amounts.
  for (int i = 0; i < 8; ++i) sheet.row(100 + i * kRow, {{100, numbers[i]}, {160, u"Fees paid"}, {610, numbers[i]}});
}

// Rows and columns count from 0. For two tables, the same cell is told of both. An empty string
// stands for no table at all.
struct Case {
  const char* name;
  std::function<void(Sheet&)> put;
  int row, column;  // of the cell whose text is told
  const char* tables;
};

const Case kCases[] = {
    {"a grid with a merged cell", grid_with_merged_head, 1, 1, "3x3 Quay"},
    {"names beside a grid", names_beside_grid, 1, 0, "3x3 Tuesday"},
    {"frames round groups of columns", frames_round_groups, 2, 3, "6x5 14.1"},
    {"signs of a currency apart from their numbers", signs_of_currency, 0, 1, "3x3 $12.50"},
    {"a statement with texts of two lines", statement_with_texts_of_two_lines, 3, 1, "4x3 Harbourfeesandropes"},
    {"cells of words that end at different heights", faults_and_remedies, 1, 2,
     "5x3 asktheharbourmasterwhetherotherscanbehadfromhisstores"},
    {"a grid with underlined words", underlined_words_in_grid, 1, 1, "2x2 twelve"},
    {"two tables with text between them", two_tables_between_levels, 2, 1, "4x3 8.20, 4x3 8.20"},
    {"tables with the same heads", [](Sheet& s) { tables_with_the_same_heads(s, false); }, 2, 1, "4x3 8.20, 4x3 8.20"},
    {"the same, ruled", [](Sheet& s) { tables_with_the_same_heads(s, true); }, 2, 1, "4x3 8.20, 4x3 8.20"},
    {"a framed head above level rules", framed_head_above_levels, 2, 1, "4x3 8.20"},
    {"a heading below which the rule is lost", heading_without_rule_in_grid, 1, 0, "5x3 Stores"},
    {"heads that stand as close as words", heads_as_close_as_words, 0, 2, "6x3 2013E"},
    {"an account with a blank line", account_with_blank_line, 4, 1, "6x3 8.20"},
    {"text in columns", text_in_columns, 0, 0, ""},
    {"a box round text", box_round_text, 0, 0, ""},
    {"text on squared paper", text_on_squared_paper, 0, 0, ""},
    {"words on lined paper", words_on_lined_paper, 0, 0, ""},
    {"text beside prices, between level rules", text_beside_prices_between_levels, 0, 0, ""},
    {"two lists of prices side by side", two_lists_of_prices, 1, 0, "4x2 Trout, 7x2 Trout"},
    {"words in a box, with heads", words_in_box, 1, 1, "5x3 ropes"},
    {"an advertisement with its coupon", advertisement_with_coupon, 0, 0, ""},
    {"a list of contents", list_of_contents, 0, 0, ""},
    {"a list of contents with leaders", list_with_leaders, 0, 0, ""},
    {"a chart", chart, 0, 0, ""},
    {"a form with numbered lines", form, 0, 0, ""},
    {"a double rule with ticks below a heading", double_rule_with_ticks, 0, 0, ""},
};

TEST(FindTables, TellsTablesFromWhatLooksAlike) {
  for (const Case& c : kCases) {
    // The second slope is about one degree, as of a sheet that lies a little askew. The outcome
    // must be the same for both.
    for (const double slope : {0.0, 0.017}) {
      SCOPED_TRACE(std::string(c.name) + (slope > 0 ? ", aslant" : ""));
      Sheet sheet(slope);
      c.put(sheet);
      sheet.find_tables();
      EXPECT_EQ(tables_on(sheet.page, c.row, c.column), c.tables);
    }
  }
}

TEST(FindTables, TakesHeadsThatRunUpThePage) {
  Sheet sheet(0);
  for (const int y : {60, 200, 240, 280, 320}) sheet.rule(90, y, 700, y);
  sheet.text(100, 90, u"Goods");
  put_prices(sheet, 230);
  sheet.zone();
  // The 7 letters reach from 190 up to about 106, within the ruled row of heads from 60 to 200.
  // Each head is a zone of its own and must be drawn into the table.
  sheet.text_up(410, 190, u"Dollars");
  sheet.zone();
  sheet.text_up(610, 190, u"Count");
  sheet.find_tables();
  EXPECT_EQ(tables_on(sheet.page, 0, 1), "4x3 Dollars");
  for (const LETTER& letter : sheet.page.GetLetters().GetText()) {
    // No word on this page ends in 'l'. One that ends a line would mean that a word was broken
    // where the left edge of its letters changes.
    EXPECT_FALSE(letter.code == u'l' && letter.is_line_end()) << "within a word";
  }
}

TEST(FindTables, BelievesWhoeverMarkedAZoneAsTable) {
  Sheet sheet(0);
  sheet.row(100, {{100, u"ferry"}, {400, u"tide"}});
  sheet.row(140, {{100, u"quay"}, {400, u"rope"}});
  CZone zone;
  // Without rules or numbers, only this mark tells that the four words are a table.
  zone.type = WT_TABLE;
  zone.user_zone_index = 4;
  zone.SetRect({90, 70, 500, 150});
  sheet.page.InsertOCRZone(0, zone);
  TableParse(sheet.page);
  EXPECT_EQ(tables_on(sheet.page, 1, 1), "2x2 rope");
  EXPECT_EQ(sheet.page.OCRZone(0).user_zone_index, 4);
}

TEST(FindTables, FindsTheCellsOfAMarkedTableAsThoseOfOthers) {
  for (const Case& c : kCases) {
    const std::string_view tables = c.tables;
    // One marked zone holds one table, so cases with none or with two are left out.
    if (tables.empty() || tables.find(',') != tables.npos) continue;
    Sheet sheet(0);
    c.put(sheet);
    CZone zone;
    zone.type = WT_TABLE;
    zone.user_zone_index = 0;
    const tagRECT drawn{20, 20, 1500, 1200};
    zone.SetRect(drawn);
    sheet.page.InsertOCRZone(0, zone);
    for (LETTER& letter : sheet.page.GetLetters().GetText()) letter.zone = 0;
    // TableParse alone must do for marked zones, even where the table has no rules.
    TableParse(sheet.page);
    EXPECT_EQ(tables_on(sheet.page, c.row, c.column), tables) << c.name;
    EXPECT_EQ(sheet.page.OCRZone(0).bounding_rect(), drawn) << "it stays as it was drawn";
  }
}

TEST(FindTables, LeavesTextThatACallerMarked) {
  for (const ZONETYPE type : {WT_AUTO, WT_FLOW, WT_FORM}) {
    Sheet sheet(0);
    grid_with_merged_head(sheet);
    CZone zone;
    zone.type = type;
    zone.SetRect({40, 20, 900, 900});
    sheet.page.InsertUserZone(0, zone);
    zone.user_zone_index = 0;
    sheet.page.InsertOCRZone(0, zone);
    // With the flag set, a zone that isn't marked as a table is left alone, though it holds a full
    // grid.
    TableParse(sheet.page, true);
    EXPECT_EQ(tables_on(sheet.page, 1, 1), "") << "only marked tables";
    TableParse(sheet.page);
    FindNonGriddedTables(sheet.page);
    // WT_AUTO leaves the choice to the engine, so the grid is found. The other two types say that
    // this is no table, and that holds.
    EXPECT_EQ(tables_on(sheet.page, 1, 1), type == WT_AUTO ? "3x3 Quay" : "");
  }
}

TEST(FindTables, DrawTheBorderOfATableThatIsToldByItsText) {
  // With -1 the zone belongs to no user, so it may grow to the border found round it. With 4 it
  // was drawn by a user.
  for (const int user_zone : {-1, 4}) {
    Sheet sheet(0);
    sheet.grid({80, 300, 600}, {60, 110, 160});
    sheet.row(100, {{100, u"ferry"}, {400, u"tide"}});
    sheet.row(150, {{100, u"quay"}, {400, u"rope"}});
    CZone zone;
    zone.type = WT_TABLE;
    zone.user_zone_index = user_zone;
    // The zone lies inside the outer rules on every side, so the border must be looked for beyond
    // it.
    zone.SetRect({100, 80, 450, 150});
    sheet.page.InsertOCRZone(0, zone);
    TableParse(sheet.page);
    EXPECT_EQ(tables_on(sheet.page, 1, 1), "2x2 rope");
    const tagRECT whole{80, 60, 600, 160};
    EXPECT_EQ(sheet.page.OCRZone(0).bounding_rect() == whole, user_zone < 0) << "a user's zone stays as it was drawn";
  }
}

TEST(FindTables, KeepsTheListsOfAMenuApart) {
  Sheet sheet(0);
  const auto put_list = [&sheet](int x, int y, int heading) {
    // From the heading on, all rows move down by two, which makes room for it. In the first list
    // the rows are 180, 220 and 260, then 380, with the heading at 330.
    const auto row = [=](int i) { return y + (i < heading ? i : i + 2) * kRow; };
    for (int i = 0; i < 9; ++i) {
      if (i == heading) sheet.text(x + 80, row(i) - kRow - 10, u"MEAT");
      sheet.text(x, row(i), u"Green salad");
    }
    sheet.zone();
    for (int i = 0; i < 9; ++i) sheet.text(x + 260, row(i), u"12.50");
  };
  sheet.text(180, 100, u"SOUPS");
  sheet.zone();
  put_list(100, 180, 3);
  sheet.zone();
  // The rows of this list lie level with those of the first, so only the white between the lists
  // keeps them apart.
  put_list(500, 140, 6);
  sheet.zone();
  sheet.text(580, 60, u"SWEETS");
  sheet.find_tables();
  // Nine dishes and the heading among them make ten rows. The headings above the lists aren't part
  // of the tables.
  EXPECT_EQ(tables_on(sheet.page, 0, 1), "10x2 12.50, 10x2 12.50");
}

/// Without heads of their own.
TEST(FindTables, PartsTablesAtTitlesAndMuchWhite) {
  for (const bool is_ruled : {false, true}) {
    for (const bool has_title : {false, true}) {
      Sheet sheet(0);
      const int step = has_title ? 3 * kRow : 4 * kRow;
      // The count goes up before it is compared, so the wide step comes after the fourth row and
      // leaves four rows on either side.
      for (int i = 0, y = 100; i < 8; ++i, y += i == 4 ? step : kRow) {
        sheet.row(y, {{100, u"Rope"}, {400, u"12.50"}, {600, u"3"}});
        if (is_ruled) sheet.rule(90, y + 10, 700, y + 10);
      }
      if (has_title) {
        // The title at 280 is halfway between the rows at 220 and 340.
        sheet.text(100, 100 + 4 * kRow + 20, u"South");
        // The letters of the title grow upwards by 5 and keep their base line, so it is in larger
        // print than the rows.
        for (LETTER& letter : sheet.page.GetLetters().GetText().last(5)) letter.top -= 5, letter.height += 5;
      }
      sheet.find_tables();
      EXPECT_EQ(tables_on(sheet.page, 0, 1), "4x3 12.50, 4x3 12.50") << is_ruled << has_title;
    }
  }
}

TEST(FindTables, BringsItsTitleToATableAndNothingElse) {
  Sheet sheet(0);
  sheet.text(100, 360, u"Prices in spring");
  sheet.zone();
  sheet.text(100, 310, u"the end of the first column");
  sheet.zone();
  sheet.text(600, 100, u"the second column");
  sheet.zone();
  put_prices(sheet, 400);
  sheet.find_tables();
  const auto bottom_of = [&sheet](int zone) { return sheet.page.OCRZone(zone).bounding_rect().bottom; };
  ASSERT_EQ(sheet.page.OCRZoneCount(), 4);
  // The title was put down first and now comes third, right before its table. The two texts that
  // belong elsewhere move up and keep their order.
  EXPECT_EQ(bottom_of(0), 310);
  EXPECT_EQ(bottom_of(1), 100);
  EXPECT_EQ(bottom_of(2), 360);
}

// The same page is tried as one zone and as three. Either way there must be three zones in the
// end, with the table in the middle.
TEST(FindTables, LeavesLettersInTheZonesThatAreLeft) {
  for (const bool is_one_zone : {false, true}) {
    Sheet sheet(0);
    const int lines = is_one_zone ? 1 : 4;
    put_paragraph(sheet, 100, 100, lines);
    if (!is_one_zone) sheet.zone();
    put_prices(sheet, 400);
    if (!is_one_zone) sheet.zone();
    put_paragraph(sheet, 100, 700, lines);
    const int letters = sheet.page.GetLetters().size();
    sheet.find_tables();
    ASSERT_EQ(sheet.page.OCRZoneCount(), 3);
    EXPECT_EQ(sheet.page.OCRZone(1).type, WT_TABLE);
    // Splitting a zone must neither lose nor double a letter.
    EXPECT_EQ(sheet.page.GetLetters().size(), letters);
    for (const LETTER& letter : sheet.page.GetLetters().GetText()) {
      // The parts are far enough apart to be told by their base lines: text down to 220 at most,
      // prices from 400 to 480, and text again from 700.
      EXPECT_EQ(letter.zone, letter.baseline < 300 ? 0 : letter.baseline < 600 ? 1 : 2);
    }
  }
}

}  // namespace
}  // namespace tevk
