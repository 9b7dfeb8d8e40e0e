/*
 * Checks that load_ground_truth makes the same kind of page of plain text, letter files and box
 * files. Each test writes a small file to the temporary folder, loads it and compares the codes,
 * with line and block ends shown as "/" and "#". Boxes, page size and styles are looked at
 * separately, as the codes don't show them. Files that are missing or damaged must be refused.
 */
#include "tools/cgtest/reference/test_page.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/model/files/box_file.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

using namespace std::string_literals;

std::string write_file(const std::string& name, const std::string& contents) {
  const std::string path = testing::TempDir() + name;
  // Binary mode keeps line ends such as "\r\n" as they are given. The stream is a temporary that
  // closes at the end of this statement, so the file is complete when its path is returned.
  std::ofstream(path, std::ios::binary) << contents;
  return path;
}

/// Line ends as "/", block ends as "#".
std::string codes(const TEST_PAGE& page) {
  std::u16string text;
  for (const TEST_CHAR& character : page.chars)
    text += character.code == kLineEnd ? u'/' : character.code == kBlockEnd ? u'#' : character.code;
  return utf8_from_utf16(text);
}

/// What a reference file holds; "-" when it can't be read.
std::string codes_of_file(const std::string& name, const std::string& contents) {
  TEST_PAGE page;
  // The name matters, since its ending goes with the format of the contents. A file of the same
  // name from an earlier case is overwritten.
  return load_ground_truth(page, write_file(name, contents), NoiseWords::skipped) ? codes(page) : "-";
}

TEST(TestPage, ReadsPlainText) {
  // Blanks at the ends of a line vanish and several within it become one, and any number of empty
  // lines makes a single block end. The UTF-16 case needs the s suffix, or its text would stop at
  // the first zero byte.
  struct {
    const char* what;
    std::string contents, expected;
  } const cases[] = {
      {"words, lines and blocks", "\n ab  cd \r\nef\n\n\ngh", "ab cd/ef#gh#"},
      {"an empty line may hold blanks", "a\n \t\nb\n", "a#b#"},
      {"nothing but blanks", "\n \n\n", ""},
      {"Western text", "caf\xE9 \x97", "caf\u00E9 \u2014#"},
      {"UTF-8", "caf\u00E9 \u2014", "caf\u00E9 \u2014#"},
      {"UTF-16", "\xFF\xFE\xE9\0\n\0\n\0x\x04"s, "\u00E9#\u0478#"},
      {"a line of any length", std::string(5000, 'x'), std::string(5000, 'x') + "#"},
  };
  for (const auto& c : cases) EXPECT_EQ(codes_of_file("plain.txt", c.contents), c.expected) << c.what;
  EXPECT_EQ(codes_of_file("capitals.GTXT", "#KWTRichGroundTruth\n"), "#KWTRichGroundTruth#") << "isn't marked text";
  TEST_PAGE page;
  EXPECT_FALSE(load_ground_truth(page, testing::TempDir() + "missing.txt", NoiseWords::skipped));
}

TEST(TestPage, LaysPlainTextOut) {
  TEST_PAGE page;
  ASSERT_TRUE(load_ground_truth(page, write_file("layout.txt", "a bc\nd"), NoiseWords::skipped));
  EXPECT_TRUE(page.laid_out);
  // A character takes a cell of 12 by 40, and the text starts 40 below the top. Four columns give
  // the width 4 * 12 = 48, two lines the height 40 + 2 * 40 = 120. The b in column 2 thus starts
  // at 24, and the d of the second line at 80.
  EXPECT_EQ(page.width, 48);
  EXPECT_EQ(page.height, 120);
  EXPECT_EQ(page.chars[2].box, I2BOX(24, 40, 36, 80));
  EXPECT_EQ(page.chars[5].box, I2BOX(0, 80, 12, 120));
}

LETTER letter(char16_t code, Flags<LetterEnd> ends = {}) {
  LETTER made;
  made.code = code;
  made.ends = ends;
  return made;
}

TEST(TestPage, ReadsLetterFiles) {
  // Line ends sit on blanks here. One makes a "/", two in a row make a block end, and so does the
  // end of a cell. The blank at the start and the second of two between letters are dropped.
  CLetterCont letters;
  for (const LETTER& made : {letter(u' '), letter(u'a'), letter(u' '), letter(u' '), letter(u'b'),
                             letter(u' ', LetterEnd::Line), letter(u'c'), letter(u' ', LetterEnd::Line),
                             letter(u' ', LetterEnd::Line), letter(u'd'), letter(u' ', LetterEnd::Cell), letter(u'e')})
    letters.AddLetter(made);
  const std::string path = testing::TempDir() + "letters.lcs";
  ASSERT_TRUE(letters.WriteLcs(path));
  TEST_PAGE page;
  ASSERT_TRUE(load_ground_truth(page, path, NoiseWords::skipped));
  EXPECT_EQ(codes(page), "a b/c#d#e#");

  // Three files that must be refused: one with a count of 0, one with another signature, and one
  // that announces 0x7FFFFFFF letters but holds a single record.
  const std::string record(sizeof(LETTER), '\0');
  EXPECT_EQ(codes_of_file("empty.lcs", "LCS3\0\0\0\0"s), "-");
  EXPECT_EQ(codes_of_file("other.lcs", "LCS2\1\0\0\0"s + record), "-");
  EXPECT_EQ(codes_of_file("short.lcs", "LCS3\xFF\xFF\xFF\x7F"s + record), "-");
}

// The right and bottom edges of a record are still part of the letter, while those of a page box
// lie one behind it: the b at 120 has right 129 and bottom 29 in the file, but 130 and 30 on the
// page. The break is the one in front of the letter.
XY_RECORD boxed(char code, int left, XyBreak before = XyBreak::none) {
  XY_RECORD record{.left = static_cast<int16_t>(left), .top = 10, .bottom = 29};
  record.right = static_cast<int16_t>(left + 9);
  record.code = static_cast<uint16_t>(code);
  record.kind = static_cast<uint16_t>(before);
  return record;
}

TEST(TestPage, ReadsBoxFiles) {
  // All letters have the same height on the page, so only their place from left to right tells
  // whether a line end starts a new block. The c lies below the span of a and b and stays in their
  // block, the d lies beyond the c and doesn't.
  std::vector<XY_RECORD> records = {
      boxed('a', 100, XyBreak::line_end), boxed('b', 120, XyBreak::space),
      boxed('c', 100, XyBreak::line_end), boxed('d', 111, XyBreak::line_end),  // beside it: another column
      boxed('e', 111, XyBreak::wide_gap), boxed('f', 140, XyBreak::none),
      boxed('g', 20, XyBreak::line_end)};  // left of all that
  records[1].attributes_a = 17;
  const std::string path = testing::TempDir() + "boxes.xy";
  ASSERT_TRUE(write_xy_record_list(path, records));
  TEST_PAGE page;
  ASSERT_TRUE(load_ground_truth(page, path, NoiseWords::skipped));
  EXPECT_EQ(codes(page), "a b/c#d#ef#g");
  EXPECT_EQ(page.chars[2].box, I2BOX(120, 10, 130, 30));
  using enum LetterStyle;
  EXPECT_EQ(page.chars[2].style, Flags(Bold) | Serif | Upright | Proportional);
  // The f is furthest to the right: it starts at 140 and its last column is 149.
  EXPECT_EQ(page.width, 150);
}

}  // namespace
}  // namespace tevk
