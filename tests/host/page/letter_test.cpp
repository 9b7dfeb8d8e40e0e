/*
 * Checks the letter container and the functions that order its letters. Spaces and line ends are
 * kept as letters of their own, with boxes derived from their neighbours, while alternatives and
 * colours are looked up through the container and must follow their letter when others are
 * inserted or the container is copied. Sorting by zone and cell comes before the marking of ends,
 * as the marks depend on what stands last after sorting.
 */
#include "host/page/letter.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <string_view>

#include "host/page/letter_order.h"

namespace tevk {
namespace {

LETTER letter_at(int left, char16_t code, int zone = 0) {
  LETTER letter;
  letter.left = static_cast<uint16_t>(left);
  letter.top = 20;
  letter.width = letter.height = 10;
  letter.baseline = 30;
  letter.zone = static_cast<uint16_t>(zone);
  letter.code = code;
  return letter;
}

/// One sign a letter, '_' for a space, and '/' behind those that end a line.
std::string signs_of(const CLetterCont& letters) {
  std::string signs;
  for (const LETTER& letter : letters.GetText()) {
    // A line end of its own also counts as a space and so shows as "_/", while a letter that
    // carries the mark itself shows as "d/".
    signs += letter.is_space() ? '_' : static_cast<char>(letter.code);
    if (letter.is_line_end()) signs += '/';
  }
  return signs;
}

TEST(Letters, SpacesAndLineEndsAreLettersBehindOthers) {
  CLetterCont letters;
  letters.AddLineEnd();
  letters.AddSpace(5, 1, false);
  EXPECT_TRUE(letters.empty()) << "nothing to end or to part yet";

  letters.AddLetter(letter_at(100, 'a', 3));
  // The first number is where the space ends. It starts at the right edge of the letter before,
  // here 110, and takes over its zone and height.
  letters.AddSpace(150, 2, true);
  letters.AddLetter(letter_at(150, 'b', 3));
  letters.AddLineEnd();
  ASSERT_EQ(signs_of(letters), "a_b_/");

  const LETTER& space = letters.GetText()[1];
  EXPECT_EQ(space.box(), I2BOX(110, 20, 150, 30));
  EXPECT_EQ(space.space_count, 2);
  EXPECT_TRUE(space.style.has(LetterStyle::Underlined));
  EXPECT_EQ(space.zone, 3);
  const LETTER& line_end = letters.GetText()[3];
  EXPECT_EQ(line_end.box(), I2BOX(160, 20, 160, 30));
  EXPECT_EQ(line_end.zone, 3);

  // One space letter with a count of 2 is written as two blanks.
  EXPECT_EQ(letters.ToUtf8(), "a  b\n");

  // An end at 0 lies left of the start at 110, so the width is raised to 1.
  letters.InsertSpace(1, 0, 1, false);
  EXPECT_EQ(letters.GetText()[1].box(), I2BOX(110, 20, 111, 30)) << "a space is never without width";
  letters.DeleteLetters(1, 2);
  EXPECT_EQ(signs_of(letters), "ab_/");
}

TEST(Letters, KeepTheirAlternativesAndColoursWhenOthersCome) {
  CLetterCont letters;
  for (char16_t code : {u'l', u'x'}) letters.AddLetter(letter_at(0, code));
  letters.insertAltern(0, u"I");
  letters.insertAltern(0, u"fi");
  letters.AddFGColour(1, make_colour(255, 0, 0));
  letters.AddBGColour(1, kWhite);
  // Moves "l" to index 1 and "x" to index 2; what was added to them has to move along.
  letters.InsertLetter(0, letter_at(0, 'n'));

  CLetterCont copy = letters;
  std::span<const LETTER> text = copy.GetText();
  ASSERT_EQ(copy.Alternatives(text[1]).size(), 2u);
  EXPECT_EQ(copy.Alternatives(text[1])[1], u"fi");
  EXPECT_TRUE(copy.Alternatives(text[2]).empty());
  EXPECT_EQ(copy.FGColour(text[2]), make_colour(255, 0, 0));
  EXPECT_EQ(copy.BGColour(text[2]), kWhite);
  EXPECT_EQ(copy.FGColour(text[1]), kUndefinedColour);
}

TEST(Letters, AFullColourTableGivesTheNearestColour) {
  CLetterCont letters;
  letters.AddLetter(letter_at(0, 'a'));
  // These 255 reds fill the table. (100, 3, 0) finds no room and gets (100, 0, 0), which is nearer
  // than the neighbouring reds.
  for (int red = 0; red < 255; ++red) letters.AddFGColour(0, make_colour(red, 0, 0));
  letters.AddFGColour(0, make_colour(100, 3, 0));
  EXPECT_EQ(letters.FGColour(letters.GetText()[0]), make_colour(100, 0, 0));
}

TEST(Letters, AreWrittenAsTheyLieInMemory) {
  CLetterCont letters;
  letters.AddLetter(letter_at(7, 'a'));
  letters.AddLineEnd();
  const std::filesystem::path path = testing::TempDir() + "letters.lcs";
  ASSERT_TRUE(letters.WriteLcs(path.string()));
  std::ifstream file(path, std::ios::binary);
  std::string bytes(std::istreambuf_iterator<char>(file), {});
  std::filesystem::remove(path);
  ASSERT_EQ(bytes.size(), 8 + 2 * sizeof(LETTER));
  // Four letters of signature, the count 2 with its low byte first, then the low byte of the first
  // letter's left edge. The length 9 is needed because the text contains zero bytes.
  EXPECT_EQ(bytes.substr(0, 9), std::string_view("LCS3\2\0\0\0\7", 9));
  EXPECT_EQ(bytes[8 + 18], 'a');
  // The offsets are plain numbers, so a change to the layout of LETTER shows up here.
  EXPECT_EQ(bytes[8 + 56 + 40], 1);
  EXPECT_FALSE(letters.WriteLcs("/no/such/folder/letters.lcs"));
}

TEST(Letters, AreSortedByZoneAndTableCell) {
  CPage page;
  CZone text, table;
  text.SetRect({0, 0, 300, 100});
  table.SetRect({100, 0, 300, 100});
  table.type = WT_TABLE;
  table.table.emplace().cells.resize(2);
  // Cells are measured from the corner of their zone: a letter at 110 in a zone that starts at 100
  // lies at 10, in the first cell.
  table.table->cells[0].rect = {0, 0, 100, 100};
  table.table->cells[1].rect = {100, 0, 200, 100};
  page.InsertOCRZone(0, text);
  page.InsertOCRZone(1, table);

  // Two table rows, read across, and a word of the text zone between them.
  CLetterCont& letters = page.GetLetters();
  auto add = [&](int left, char16_t code, int zone) { letters.AddLetter(letter_at(left, code, zone)); };
  add(110, 'a', 1);
  letters.AddSpace(210, 1, false);
  add(210, 'b', 1);
  letters.AddLineEnd();
  add(0, 't', 0);
  letters.AddLineEnd();
  add(110, 'c', 1);
  letters.AddSpace(210, 1, false);
  add(210, 'd', 1);

  SortLettersByCells(page);
  // Within a cell the old order is kept, and a space goes with the letter before it: "a_c_" from
  // both rows, then "b_/d".
  EXPECT_EQ(signs_of(letters), "t_/a_c_b_/d");
  SetMakeUpEOFFlags(page);
  EXPECT_EQ(signs_of(letters), "t_/a_c_/b_/d/") << "a cell and a page end a line";
  EXPECT_TRUE(letters.GetText()[1].ends.has(LetterEnd::Zone));
  // Index 5 is the space behind "c". It closes the first cell, but the zone goes on with the
  // second.
  EXPECT_FALSE(letters.GetText()[5].ends.has(LetterEnd::Zone));
  EXPECT_TRUE(letters.GetText()[5].ends.has(LetterEnd::Cell));
}

TEST(Letters, OfAWordShareABox) {
  CLetterCont letters;
  letters.AddLetter(letter_at(0, 'a'));
  letters.AddLetter(letter_at(12, 'b'));
  letters.AddSpace(40, 1, false);
  letters.AddLetter(letter_at(40, 'c'));
  letters.AddLineEnd();
  letters.AddLetter(letter_at(0, 'd'));
  // The first box runs from the left of "a" to the right of "b", across the gap of 2 pixels. The
  // last word needs no end behind it.
  EXPECT_EQ(DecompCreateWordRects(letters), (std::vector<I2BOX>{{0, 20, 22, 30}, {40, 20, 50, 30}, {0, 20, 10, 30}}));
}

}  // namespace
}  // namespace tevk
