/*
 * Draws an empty box into the ink of a page, gives the page the letters that were read there, and
 * checks that write_check_boxes puts a box sign in their place if text follows on the line.
 */
#include "host/page/check_letters.h"

#include <gtest/gtest.h>

#include <memory>

namespace tevk {
namespace {

/// Letters of 20 x 30 pixels on one line; a "#" leaves a gap.
void write_line(CLetterCont& letters, std::u16string_view text, int left, int top) {
  for (const char16_t code : text) {
    LETTER letter;
    letter.code = code;
    letter.set_box({left, top, left + 20, top + 30});
    if (code == u' ') {
      letters.AddSpace(left + 20, 1, false);
    } else if (code != u'#') {
      // A "#" adds no letter but still moves the next one on by 20 pixels.
      letters.AddLetter(letter);
    }
    left += 20;
  }
  letters.AddLineEnd();
}

TEST(CheckLetters, StandBeforeTheirTextInPlaceOfWhatTheyWereReadAs) {
  struct Case {
    std::u16string_view read;
    std::string_view written;
  };
  for (const auto& [read, written] : {Case{u"Ed Yes", "\u2610 Yes\n"},
                                      {u"D# Yes", "\u2610 Yes\n"},
                                      {u"[1Yes", "\u2610 Yes\n"},
                                      {u"###Yes", "\u2610 Yes\n"},
                                      {u"Ed", "Ed\n"}}) {
    CImage ink(400, 200, 1);
    ink.SetRect(tagRECT{100, 95, 140, 135});
    // Leaves a frame 3 pixels thick, 40 x 40 outside. It covers the places of the first two signs,
    // 100 to 140.
    ink.ClearRect(tagRECT{103, 98, 137, 132});
    CPage page;
    page.Attach(kOcrImage, std::make_unique<CImage>(ink));
    write_line(page.GetLetters(), u"Above", 100, 40);
    write_line(page.GetLetters(), read, 100, 100);
    write_check_boxes(page);
    // The line above ends at row 70, clear of the box, and must stay as it was. A space follows
    // the sign even where none was read.
    EXPECT_EQ(page.GetLetters().ToUtf8(), "Above\n" + std::string(written));
  }
}

}  // namespace
}  // namespace tevk
