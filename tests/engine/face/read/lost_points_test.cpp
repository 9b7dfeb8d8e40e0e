/*
 * Lays out lines of figures by hand, some with only the room of a lost point, and checks when
 * restore_points writes the point back. Each case puts whole "$56.24" lines first as examples,
 * then the line under test, and compares only that last line.
 */
#include "engine/face/read/lost_points.h"

#include <gtest/gtest.h>

#include <string>

namespace tevk {
namespace {

/// A line of figures that are 8 wide, 10 from each other. '_' is a point that the scan lost: only its room is left.
void add_line(CLetterCont& letters, std::string_view line) {
  uint16_t x = 100;
  for (const char code : line) {
    const bool is_narrow = code == '_' || code == '.' || code == ' ';
    if (code == ' ') {
      // The word end is marked on the letter before the space, so a line must not begin with a
      // space.
      letters.GetText().back().ends.set(LetterEnd::Word);
      letters.AddSpace(x + 5, 1, false);
    } else if (code != '_') {
      LETTER letter;
      letter.code = static_cast<char16_t>(code);
      letter.left = x;
      letter.width = is_narrow ? 2 : 8;
      letter.height = 14;
      letters.AddLetter(letter);
    }
    // A lost point takes 5 like a real one: in "$27_49" the 7 covers 120 to 128 and the 4 starts
    // at 135, a gap of 7 instead of 2.
    x += is_narrow ? 5 : 10;
  }
  letters.GetText().back().ends.set(LetterEnd::Word);
  letters.AddLineEnd();
}

std::string restored(std::string_view line, int whole = 3) {
  CLetterCont letters;
  for (int i = 0; i < whole; ++i) add_line(letters, "$56.24");
  const int first = letters.size();
  add_line(letters, line);
  restore_points(letters, 0);
  CLetterCont last;
  for (const LETTER& letter : letters.GetText().subspan(first)) {
    if (!last.empty()) {
      // A point written in place of a space must also take the word end off the figure before it,
      // as in "$9 10".
      EXPECT_EQ(last.GetText().back().ends.has(LetterEnd::Word), letter.is_space()) << line;
    }
    last.AddLetter(letter);
  }
  const std::string text = last.ToUtf8();
  return text.substr(0, text.find('\n'));
}

TEST(LostPoints, AreWrittenWhereTheirRoomIsLeft) {
  EXPECT_EQ(restored("$27_49"), "$27.49");
  EXPECT_EQ(restored("5_22"), "5.22");
  EXPECT_EQ(restored("$9 10"), "$9.10") << "the room was taken for a space";
  EXPECT_EQ(restored("2749"), "2749");
  EXPECT_EQ(restored("9 10"), "9 10") << "two numbers";
  EXPECT_EQ(restored("27_491"), "27491") << "three figures behind it";
  EXPECT_EQ(restored("$27_49", 2), "$2749") << "too few others have one";
}

}  // namespace
}  // namespace tevk
