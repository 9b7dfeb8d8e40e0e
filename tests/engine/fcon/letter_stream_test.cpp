/*
 * Checks how Letter2CPS turns the letters of a page into a stream of records. The fixture fills
 * the page with letters, spaces and line ends, and stream() writes the records as one string, so
 * that each test compares the whole order of letters and breaks.
 */
#include "engine/fcon/letter_stream.h"

#include <gtest/gtest.h>

#include <memory>

namespace tevk {
namespace {

constexpr int kSize = 30;

/// Letters side by side; a space ends the word before it, a line feed the line.
class LetterStream : public testing::Test {
 protected:
  LetterStream() { page_.Attach(kOcrImage, std::make_unique<CImage>(1000, 100, 1)); }

  LETTER& add(char16_t code) {
    LETTER letter;
    letter.code = code;
    letter.left = static_cast<uint16_t>(20 * page_.GetLetters().size());
    letter.width = 15;
    letter.height = letter.font_size = kSize;
    letter.set_origin(15);
    page_.GetLetters().AddLetter(letter);
    return page_.GetLetters().GetText().back();
  }
  void add_text(std::u16string_view text) {
    for (const char16_t code : text) {
      // The mark belongs on the word's last letter, so it must be set before a space or line end
      // is added behind it. The page must already have a letter to mark.
      if (code == u' ' || code == u'\n') page_.GetLetters().GetText().back().ends.set(LetterEnd::Word);
      if (code == u' ') page_.GetLetters().AddSpace(0, 1, false);
      if (code == u'\n') page_.GetLetters().AddLineEnd();
      if (code != u' ' && code != u'\n') add(code);
    }
  }

  /// A '_' for each space, '/' for one that ends the line, '|' for a line end, and '!' before unknown words.
  std::string stream() const {
    std::string text;
    for (const CPS_RECORD& record : Letter2CPS(page_, *page_.GetImage(kOcrImage)).records) {
      if (record.code == kLineEndCode) {
        text += '|';
      } else if (record.code == kFconSpaceCode) {
        // A word's end and the space behind it come as two records; the later one decides between
        // '_' and '/'.
        if (text.ends_with('_')) text.pop_back();  // the word's own end
        text += record.ends_line ? '/' : '_';
      } else {
        if (record.begins_unknown_word) text += '!';
        text += static_cast<char>(record.code);
      }
    }
    return text;
  }

  CPage page_;
};

TEST_F(LetterStream, KeepsWordsAndLinesApart) {
  add_text(u"on a\nday");
  page_.GetLetters().GetText()[5].set_in_dictionary(false);  // begins a line
  add_text(u"\n");
  EXPECT_EQ(stream(), "on_a_|!day_|");
}

TEST_F(LetterStream, PartsWhatIsSetDifferently) {
  add_text(u"x2 Once");
  page_.GetLetters().GetText()[1].style.set(LetterStyle::Superscript);
  // The O has font size 90 against 30 for the rest, so the stream breaks inside the word, as it
  // does before the raised 2.
  page_.GetLetters().GetText()[3].font_size = 3 * kSize;
  EXPECT_EQ(stream(), "x_2_O_nce|");
}

TEST_F(LetterStream, EndsTheLineBehindDropCapitals) {
  add(u'O').style.set(LetterStyle::DropCapital);
  add_text(u"nce a");
  EXPECT_EQ(stream(), "O/nce_a|");
}

TEST_F(LetterStream, LeavesOutWhatHasNoAttributes) {
  add(u'a').height = 3;
  add(u'.').height = 3;
  add(u'b').set_origin(5);
  // With a height of 30, a top of 71 reaches to 101, below the 100 rows of the image; 70 just
  // fits.
  add(u'c').top = 71;
  add(u'd').top = 70;
  EXPECT_EQ(stream(), ".d|");
}

}  // namespace
}  // namespace tevk
