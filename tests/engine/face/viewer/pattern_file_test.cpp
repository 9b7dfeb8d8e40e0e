/*
 * Writes small pattern files byte by byte into the temporary folder and checks what CHPATTERN
 * loads from them. A record is a length of two bytes, then seven bytes of fields, the size of the
 * bitmap and its pixels. file_with returns the path, so that a list can name files written before
 * it.
 */
#include "engine/face/viewer/pattern_file.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/params/debug.h"

namespace tevk {
namespace {

// Lowest byte first: number(500, 2) gives F4 01.
std::string number(int value, int bytes) {
  std::string text;
  for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * i);
  return text;
}

std::string chunk(const std::string& content) { return number(static_cast<int>(content.size()), 2) + content; }

/// A bitmap of 10 x 1 pixels, all ink, padding too.
std::string header(char low, char high, int flags) {
  return std::string{0, 1, low, high, static_cast<char>(flags), 0, 0} + number(10, 2) + number(1, 2) + "\xFF\xFF";
}

std::string file_with(const std::string& name, const std::string& content) {
  const std::string path = testing::TempDir() + name;
  std::ofstream(path, std::ios::binary) << content;
  return path;
}

TEST(PatternFile, ReadsBothVersionsAndListsOfFiles) {
  const std::string old = file_with("old.pat", chunk(header('a', ' ', 0)) + chunk(header('b', ' ', PATTERN::kMarked)));
  // Files of this kind open with a chunk p2 and put two numbers of four bytes before the header;
  // the first is the id, here 7.
  const std::string with_numbers =
      file_with("new.pat", chunk("p2") + chunk(number(7, 4) + number(9, 4) + header('e', '\'', 0)));
  const std::string list =
      file_with("all.lst", "# patterns\n\n  " + old + "\n@" + file_with("more.lst", with_numbers + "\n"));
  CHPATTERN file;
  ASSERT_TRUE(file.load("@" + list));
  ASSERT_EQ(file.patterns().size(), 2u);  // marked ones are left out
  const PATTERN& a = file.patterns().begin()->second;
  EXPECT_EQ(a.text(), u"a\u036F");
  EXPECT_EQ(a.id, -1);
  // The ninth and tenth pixel are the top two bits, C0; the six padding bits set in the file must
  // come out clear.
  EXPECT_EQ(a.bitmap.row(0)[1], 0xC0);
  const PATTERN& accented = file.patterns().rbegin()->second;
  EXPECT_EQ(accented.text(), u"e\u0301");
  EXPECT_EQ(accented.id, 7);

  pattern_loadall = 1;
  CHPATTERN all;
  EXPECT_TRUE(all.load(old));
  EXPECT_EQ(all.patterns().size(), 2u);
  pattern_loadall = 0;
}

TEST(PatternFile, KeepsWhatStandsBeforeAFault) {
  const std::string sound = chunk(header('a', ' ', 0));
  // A length cut in half, a length of 500 with 7 bytes behind it, and a record of 12 bytes that
  // lacks the last one of its bitmap.
  for (const std::string& rest :
       {std::string("\x05"), number(500, 2) + "cut off", chunk(header('b', ' ', 0).substr(0, 12))}) {
    CHPATTERN file;
    EXPECT_FALSE(file.load(file_with("cut.pat", sound + rest)));
    EXPECT_EQ(file.patterns().size(), 1u);
  }
  const std::string itself = testing::TempDir() + "itself.lst";
  std::ofstream(itself) << "@" << itself << "\n";
  EXPECT_FALSE(CHPATTERN().load("@" + itself));
}

}  // namespace
}  // namespace tevk
