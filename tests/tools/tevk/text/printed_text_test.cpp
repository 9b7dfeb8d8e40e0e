/*
 * Builds pages letter by letter, without any recognition, and compares the plain text that comes
 * out of them. Most tests describe columns to print(), which gives each letter its zone, place and
 * line end and hands the page to printed_text(). What is tested is which zones are set side by
 * side as rows, which follow each other as paragraphs, and where blank lines fall. As letters are
 * 10 pixels wide, 200 pixels on the page become 20 characters in aligned output.
 */
#include "tools/tevk/text/printed_text.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string_view>
#include <vector>

#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kLetterWidth = 10;  // pixels
// Distance of the tab stops in pixels, counted from the left edge of the column.
constexpr int kTab = 200;

// One zone of text. The lines are views, so what they show must outlive the column; the tests use
// literals.
struct Column {
  int left;
  int first_row;
  std::vector<std::u16string_view> lines;
  int font_size = 10;
  int step = 1;  // from line to line, in rows
};

/// Rows are 30 pixels apart. Each column is a zone. Spaces that a line begins with indent it.
/// They fall by `slope`. `told` is what a tagged document says of all zones. The first `labels` of them run up the
/// page.
std::string print(const std::vector<Column>& columns, const std::vector<RLINE>& rules = {}, double slope = 0,
                  Flags<ZoneFlag> told = {}, int labels = 0) {
  CPage page;
  page.SetLines(rules);
  // These come first, so that their numbers are those of the first columns, to whose letters they
  // belong.
  for (int i = 0; i < labels; ++i) {
    CZone zone;
    zone.type = WT_LEFTTEXT;
    zone.SetRect({0, 0, 1, 1});
    page.InsertOCRZone(i, zone);
  }
  // Without `told` and `labels` the page has no zones at all, and its letters carry nothing but
  // zone numbers.
  for (std::size_t i = 0; told.any() && i < columns.size(); ++i) {
    CZone zone;
    zone.SetRect({0, 0, 1, 1});
    zone.Zflags = told;
    zone.order = 1;
    page.InsertOCRZone(page.OCRZoneCount(), zone);
  }
  int count = 0;
  for (std::size_t zone = 0; zone < columns.size(); ++zone) {
    for (std::size_t row = 0; row < columns[zone].lines.size(); ++row) {
      LETTER letter;
      letter.zone = static_cast<uint16_t>(zone);
      letter.left = static_cast<uint16_t>(columns[zone].left);
      // Row 4 has its baseline at 100 + 30 * 4 = 220. Columns that share a row number share a
      // baseline, whatever zone they are in.
      letter.baseline = static_cast<uint16_t>(100 + 30 * (columns[zone].first_row + columns[zone].step * row));
      letter.top = letter.baseline - 16;
      letter.width = kLetterWidth;
      letter.height = 16;
      letter.font_size = static_cast<uint16_t>(columns[zone].font_size);
      std::u16string_view line = columns[zone].lines[row];
      // A line of nothing but spaces finds no other character; the limit makes all of it indent,
      // and no letter is left.
      const std::size_t indent = std::min(line.find_first_not_of(kSpaceCode), line.size());
      letter.left += kLetterWidth * indent;
      line.remove_prefix(indent);
      for (const char16_t code : line) {
        // A tab becomes one space character that counts as 8 spaces, a plain space counts as 1,
        // and other characters as 0.
        letter.code = code == u'\t' ? kSpaceCode : code;
        letter.space_count = code == u'\t' ? 8 : code == kSpaceCode;
        // The slope is put on a copy, so that it depends on the letter's place alone and doesn't
        // add up along the line.
        LETTER leaning = letter;
        leaning.baseline += static_cast<int>(slope * letter.left);
        leaning.top = leaning.baseline - letter.height;
        page.GetLetters().InsertLetter(count++, leaning);
        // Behind "Preface", 70 pixels into the column, a tab adds 130 and reaches the stop at 200.
        // A tab right at a stop goes on to the next one.
        letter.left += code == u'\t' ? kTab - (letter.left - columns[zone].left) % kTab : kLetterWidth;
      }
      // The line ends with a character of its own that counts as no space and carries the flag.
      letter.code = kSpaceCode;
      letter.space_count = 0;
      letter.ends.set(LetterEnd::Line);
      page.GetLetters().InsertLetter(count++, letter);
    }
  }
  return printed_text(page);
}

TEST(PrintedText, TablesWithoutRulesKeepTheirRows) {
  const Column names{100, 0, {u"Bolts", u"Hooks", u"Nuts", u"and washers", u"Screws"}};
  const Column prices{300, 0, {u"12.50", u"9.00", u"3.75"}}, last_price{300, 4, {u"120.00"}};
  const Column between{1200, 9, {u"A note"}};
  // "and washers" has no price, and the gap must not pull the last price up a row. The note is the
  // second zone but stands further down the page, so it comes behind the table.
  EXPECT_EQ(print({names, between, prices, last_price}),
            "Bolts               12.50\n"
            "Hooks               9.00\n"
            "Nuts                3.75\n"
            "and washers\n"
            "Screws              120.00\n"
            "\nA note\n");
}

TEST(PrintedText, TaggedDocumentsTellWhatBelongsTogether) {
  const Column names{100, 0, {u"Bolts", u"Hooks", u"Nuts"}}, prices{300, 0, {u"12.50", u"9.00", u"3.75"}};
  // By their places these two would be a table, as in the test above; the flag of the document
  // overrides that.
  EXPECT_EQ(print({names, prices}, {}, 0, ZoneFlag::Protected), "Bolts\nHooks\nNuts\n\n12.50\n9.00\n3.75\n")
      << "paragraphs";
  // Three rows lie between the two, yet cells of a list get no blank line.
  EXPECT_EQ(print({{100, 0, {u"Bolts"}}, {100, 3, {u"Hooks"}}}, {}, 0, ZoneFlag::Cell), "Bolts\nHooks\n") << "a list";
}

TEST(PrintedText, LabelsThatRunUpThePageStandForThemselves) {
  const std::vector<Column> columns = {
      {100, 1, {u"Price"}}, {200, 0, {u"20", u"10", u"0"}}, {400, 0, {u"7", u"8", u"9"}}};
  // "Price" shares its row with "10". Since its zone runs up the page, it is printed by itself and
  // doesn't shift that row.
  EXPECT_EQ(print(columns, {}, 0, {}, 1),
            "Price\n\n20                  7\n10                  8\n0                   9\n");
}

TEST(PrintedText, RowsOfPagesThatLieAskewStayTogether) {
  const Column names{100, 0, {u"Bolts for the old bridge", u"Hooks for the harbour", u"Nuts and large washers"}};
  const Column prices{900, 0, {u"12.50", u"9.00", u"3.75"}};
  // At a slope of 0.05 the prices sink by 45 pixels and the first names by 5. The difference of 40
  // is more than a row, so equal baselines alone would pair prices with the wrong names.
  EXPECT_EQ(print({names, prices}, {}, 0.05), print({names, prices}));
}

TEST(PrintedText, CellsBetweenRulesStandForThemselves) {
  const Column words{100, 0, {u"tide", u"quay", u"pole"}};
  const Column meanings{300, 0, {u"the sea that rises", u"where ships are tied", u"it tells the depth"}};
  EXPECT_EQ(print({words, meanings}),
            "tide                the sea that rises\n"
            "quay                where ships are tied\n"
            "pole                it tells the depth\n");
  RLINE rule;
  // The rule stands between the words, which end at 140, and the meanings, which begin at 300, and
  // it passes all three rows.
  rule.x1 = rule.x2 = 280, rule.y1 = 50, rule.y2 = 300;
  rule.flags = PageLineFlag::Vertical;
  EXPECT_EQ(print({words, meanings}, {rule}),
            "tide\nquay\npole\n\nthe sea that rises\nwhere ships are tied\nit tells the depth\n");
}

TEST(PrintedText, NumbersStandBeforeTheirItems) {
  EXPECT_EQ(print({{100, 0, {u"(1)", u"(2)", u"(3)"}}, {200, 0, {u"Title"}}, {200, 1, {u"Date"}}, {200, 2, {u"Name"}}}),
            "(1)       Title\n(2)       Date\n(3)       Name\n");
}

TEST(PrintedText, RowsWithinAZoneAreAlignedAsWell) {
  // The third line is 19 characters long with its indent, so a single space is left before column
  // 20.
  EXPECT_EQ(print({{100, 0, {u"Preface\tvii", u"The river\t1", u"  Fords and ferries\t3", u"Digging\t17"}}}),
            "Preface             vii\n"
            "The river           1\n"
            "  Fords and ferries 3\n"
            "Digging             17\n");
}

TEST(PrintedText, ListsThatLeadToNumbersAreReadOneAfterTheOther) {
  // The numbers rise down the first pair of columns and go on in the second, 3 to 25 and then 31
  // to 52. So this is one list in two halves, and the left half is printed to its end first.
  EXPECT_EQ(
      print({{100,
              0,
              {u"Locks\t3\tTides\t31", u"Boats\t8\tWeirs\t40", u"Ropes\t12\tMills\t44", u"Sails\t25\tFords\t52"}}}),
      "Locks               3\nBoats               8\nRopes               12\nSails               25\n\n"
      "Tides               31\nWeirs               40\nMills               44\nFords               52\n");
  EXPECT_EQ(print({{100, 0, {u"1\tLocks\t3", u"2\tBoats\t8", u"3\tRopes\t12", u"4\tSails\t25"}}}),
            "1                   Locks               3\n2                   Boats               8\n"
            "3                   Ropes               12\n4                   Sails               25\n")
      << "numbered entries";
}

TEST(PrintedText, NumbersThatStandForThemselvesJoinTheirRows) {
  const Column items{100, 0, {u"Road salt\t528", u"Grit\t398", u"Gloves\t140"}};
  // "Grit" and "Gloves" lack one number each. The gap stays open, so that 750 stands below 1,060
  // and not below 67.86.
  EXPECT_EQ(print({items, {500, 0, {u"45.27"}}, {600, 0, {u"1,060"}}, {500, 1, {u"67.86"}}, {600, 2, {u"750"}}}),
            "Road salt           528                 45.27     1,060\n"
            "Grit                398                 67.86\n"
            "Gloves              140                           750\n");
}

TEST(PrintedText, PageNumbersFollowTheirTitlesAlsoWhereEachIsAZone) {
  std::vector<Column> list;
  for (const std::u16string_view title : {u"Harbours", u"Of boats and ropes", u"Lights", u"Tides of the north"}) {
    list.push_back({100, static_cast<int>(list.size()), {title}});
  }
  for (const std::u16string_view page : {u"3", u"8", u"4", u"9"}) {
    // Four titles are in the list already, so taking 4 from its size gives rows 0 to 3 again. The
    // page numbers don't rise, so only their rows can tell to which title they belong.
    list.push_back({600, static_cast<int>(list.size()) - 4, {page}});
  }
  EXPECT_EQ(print(list),
            "Harbours                                          3\n"
            "Of boats and ropes                                8\n"
            "Lights                                            4\n"
            "Tides of the north                                9\n");
}

TEST(PrintedText, CellsThatComeRowByRowAreATable) {
  const Column day{100, 0, {u"Day"}}, tide{400, 0, {u"Tide"}}, monday{100, 1, {u"Monday"}}, early{400, 1, {u"6:12"}};
  const Column note{100, 4, {u"Times are local."}};
  EXPECT_EQ(print({day, tide, monday, early, note}),
            "Day                           Tide\n"
            "Monday                        6:12\n"
            "\nTimes are local.\n");
  // One of them may have several lines, but lines of two would mix.
  const Column door{100, 0, {u"Oak door with", u"brass hinges"}}, price{400, 0, {u"420.00"}};
  // Only one of the two cells has a second line, so it can go on below its row.
  EXPECT_EQ(print({door, price}), "Oak door with                 420.00\nbrass hinges\n");
  const Column use{400, 0, {u"Keeps the cold", u"outside"}}, next{700, 0, {u"840.00"}};
  // Two cells have second lines here; printed as rows, "brass hinges" and "outside" would share a
  // line. All three are printed one after the other instead.
  EXPECT_EQ(print({door, use, next}), "Oak door with\nbrass hinges\n\nKeeps the cold\noutside\n\n840.00\n");
}

TEST(PrintedText, NumbersInCellsEndTheRowsOfAForm) {
  const Column numbers{100, 0, {u"7", u"8", u"9"}}, cells[] = {{600, 0, {u"7"}}, {600, 1, {u"8"}}, {600, 2, {u"9"}}};
  const Column text{150, 0, {u"Wages, salaries and tips", u"Interest on savings", u"Money lost in the harbour"}};
  // The first column is one zone of three lines and the last is three zones of one line, and both
  // must end up in the same rows.
  EXPECT_EQ(print({numbers, text, cells[0], cells[1], cells[2]}),
            "7    Wages, salaries and tips                     7\n"
            "8    Interest on savings                          8\n"
            "9    Money lost in the harbour                    9\n");
}

TEST(PrintedText, ColumnsOfTextAreNoTable) {
  const Column left{100, 0, {u"Those who scan paper all", u"day want to get what is", u"printed on it."}};
  const Column right{500, 0, {u"They read a column from", u"its top to its end, then", u"the next one."}};
  // Both columns have their lines on the same rows, as a table would, but each is running text and
  // is read to its end.
  EXPECT_EQ(print({left, right}),
            "Those who scan paper all\nday want to get what is\nprinted on it.\n\n"
            "They read a column from\nits top to its end, then\nthe next one.\n");
  // Numbers of lines in the margin
  const Column number{900, 1, {u"5"}};
  EXPECT_EQ(print({right, number}), "They read a column from\nits top to its end, then\nthe next one.\n\n5\n");
  // A page beside this one, cut off
  const Column text{100, 0, std::vector<std::u16string_view>(9, u"the ships came in with the tide")};
  const Column edge{600, 0, std::vector<std::u16string_view>(9, u"1")};
  // Nine rows match exactly, and still no line may go on with spaces and a "1" from the edge.
  EXPECT_EQ(print({text, edge}).find("tide  "), std::string::npos);
}

TEST(PrintedText, FoundTablesAlignTheirCells) {
  struct Entry {
    int cell, left, baseline;
    std::u16string_view text;
  };
  const Entry entries[] = {{0, 10, 30, u"Oak door,"}, {0, 10, 60, u"oiled"}, {2, 375, 30, u"840.00"},
                           {3, 10, 90, u"Sill"},      {4, 220, 90, u"m"},    {5, 395, 90, u"7.90"}};
  CPage page;
  CZone zone;
  zone.type = WT_TABLE;
  zone.SetRect({0, 0, 450, 100});
  zone.table.emplace();
  for (const auto& [top, bottom] : {std::pair(0, 70), std::pair(70, 100)}) {
    for (const auto& [left, right] : {std::pair(0, 200), std::pair(200, 300), std::pair(300, 450)}) {
      // Cells are numbered row by row, 0 to 2 above and 3 to 5 below; the entries refer to these
      // numbers. Cell 1 stays empty.
      zone.table->cells.emplace_back().rect = {left, top, right, bottom};
    }
  }
  page.InsertOCRZone(0, zone);
  for (const Entry& entry : entries) {
    LETTER letter;
    letter.cell = entry.cell;
    letter.left = static_cast<uint16_t>(entry.left);
    letter.baseline = static_cast<uint16_t>(entry.baseline);
    letter.width = kLetterWidth;
    letter.height = 16;
    letter.ends.set(LetterEnd::InCell);
    for (const char16_t code : entry.text) {
      letter.code = code;
      letter.space_count = code == kSpaceCode;
      page.GetLetters().AddLetter(letter);
      letter.left += kLetterWidth;
    }
    page.GetLetters().AddLineEnd();
  }
  // Each column is as wide as its longest cell, with two spaces between: 9 for "Oak door," puts
  // "m" at 11, and the last column begins at 14. Both prices end at pixel 435, so the shorter one
  // is moved right to end below the other.
  EXPECT_EQ(printed_text(page),
            "Oak door,     840.00\n"
            "oiled\n"
            "Sill       m    7.90\n");
  page.DeleteOCRZone(0);
  EXPECT_NE(printed_text(page).find("Oak door,"), std::string::npos) << "letters stay when their zone goes";
}

TEST(PrintedText, ParagraphsBeginWithAnIndentOrBehindALineThatHadRoom) {
  // "Water" is indented, and the indent itself isn't printed. "still there." takes 12 of about 27
  // characters, so "Nobody" would have fitted behind it; that it begins a new line marks a
  // paragraph. The hyphen of "well-" stays, as the word has it.
  EXPECT_EQ(print({{100,
                    0,
                    {u"The lock was dug by hand in", u"the summer of the flood.", u"   Water came from the lake",
                     u"above it, and some of it is", u"still there.", u"Nobody keeps it now, but it",
                     u"opens when it is well-", u"greased by those who pass."}}}),
            "The lock was dug by hand in\nthe summer of the flood.\n"
            "\nWater came from the lake\nabove it, and some of it is\nstill there.\n"
            "\nNobody keeps it now, but it\nopens when it is well-\ngreased by those who pass.\n");
}

TEST(PrintedText, LinesThatHangBelowAWordOfTheirEntryBelongToIt) {
  const std::string entry = "(75) Owners: Ann Miller of the upper\n";
  // With 13 spaces the second line begins right below "Ann", so it goes on with the entry.
  EXPECT_EQ(print({{100, 0, {u"(75) Owners: Ann Miller of the upper", u"             lock, Bob Smith of the mill"}}}),
            entry + "lock, Bob Smith of the mill\n");
  // With 11 spaces it begins below the colon, where no word starts, and counts as an indented
  // paragraph.
  EXPECT_EQ(print({{100, 0, {u"(75) Owners: Ann Miller of the upper", u"           Lock and mill, and the others"}}}),
            entry + "\nLock and mill, and the others\n");
}

TEST(PrintedText, NotesBelowAColumnFollowTheSentenceThatTheyStandIn) {
  const Column left{100, 0, {u"The keepers of the lock had", u"lived there for a century when"}};
  const Column note{100, 5, {u"1 Told by the last of them."}};
  const Column right{500, 0, {u"the railway came, and nobody", u"paid them any longer."}},
      below{500, 4, {u"They left."}};
  // The left column breaks off at "when", so the right one follows without a blank line. The note
  // stands between them in the order of zones, but is held back to the end.
  EXPECT_EQ(print({left, note, right, below}),
            "The keepers of the lock had\nlived there for a century when\n"
            "the railway came, and nobody\npaid them any longer.\n"
            "\nThey left.\n\n1 Told by the last of them.\n");
}

TEST(PrintedText, SmallPrintAtTheEndOfAColumnDoesNotGoOnInTheNextOne) {
  const Column imprint{100, 0, {u"Printed for the keepers", u"at the old mill, 1902 to"}, 7};
  const Column text{500, 0, {u"floods, locks, tides", u"and what they cost."}};
  // The words alone would let the sentence go on, from "1902 to" to "floods". The change of size
  // from 7 to 10 keeps the columns apart.
  EXPECT_EQ(print({imprint, text}),
            "Printed for the keepers\nat the old mill, 1902 to\n\nfloods, locks, tides\nand what they cost.\n");
}

TEST(PrintedText, EntriesStandApartWhereLinesOfThePageAreCloser) {
  const Column text{100,
                    0,
                    {u"The lock was dug by hand in", u"the summer of the flood that", u"took the bridge and the mill",
                     u"and left the town without it."}};
  // Two rows from line to line make 60 pixels, twice the distance in the text above.
  const auto below = [](std::vector<std::u16string_view> lines) { return Column{100, 8, std::move(lines), 10, 2}; };
  const std::string printed = print({text});
  EXPECT_EQ(print({text, below({u"Built: 1902", u"Keeper: Ann Miller of Northwold", u"Toll: none"})}),
            printed + "\nBuilt: 1902\n\nKeeper: Ann Miller of Northwold\n\nToll: none\n");
  // These lines are as far apart as the entries, but the sentence runs on from one to the other,
  // so the wide spacing alone must not split them.
  EXPECT_EQ(print({text, below({u"Boats wait here until the", u"keeper has had his lunch."})}),
            printed + "\nBoats wait here until the\nkeeper has had his lunch.\n");
}

/// A star begins and ends bold words.
std::string print_with_bold(const std::vector<std::u16string_view>& lines) {
  CPage page;
  // One letter serves for all lines, so bold goes on over a line end until the next star. The
  // stars themselves never get onto the page.
  LETTER letter;
  for (const std::u16string_view line : lines) {
    letter.baseline += 30;
    for (const char16_t code : line) {
      letter.code = code;
      letter.space_count = code == kSpaceCode;
      if (code == u'*') {
        letter.style.set(LetterStyle::Bold, !letter.style.has(LetterStyle::Bold));
      } else {
        page.GetLetters().AddLetter(letter);
      }
    }
    page.GetLetters().AddLineEnd();
  }
  return printed_text(page);
}

TEST(PrintedText, HeadingsInBoldAreParagraphs) {
  // A line that is bold throughout is a heading with blank lines around it. "Springs" only begins
  // its line in bold: it opens a paragraph, but the text goes on behind it.
  EXPECT_EQ(print_with_bold({u"*The tide*", u"It comes", u"twice.", u"*Springs* are", u"higher."}),
            "The tide\n\nIt comes\ntwice.\n\nSprings are\nhigher.\n");
  // Bold that begins in the middle of a line parts nothing, even though it runs into the next
  // line.
  EXPECT_EQ(print_with_bold({u"It comes *twice", u"a day*", u"here."}), "It comes twice\na day\nhere.\n");
}

TEST(PrintedText, SmallCapitalsAreTypedAsSmallLetters) {
  CPage page;
  for (const char16_t code : std::u16string_view(u"NATO")) {
    LETTER letter;
    letter.code = code;
    letter.style = LetterStyle::SmallCapital;
    // All four letters are small capitals, and the mark on the 'N' alone keeps it large; the
    // others are printed as "ato".
    letter.marks.set(LetterMark::FullCapital, code == u'N');
    page.GetLetters().InsertLetter(static_cast<int>(page.GetLetters().GetText().size()), letter);
  }
  EXPECT_EQ(printed_text(page), "Nato\n");
}

}  // namespace
}  // namespace tevk
