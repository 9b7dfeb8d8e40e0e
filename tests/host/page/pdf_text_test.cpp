/*
 * Gives a page the letters that a PDF file holds and checks how they are brought together with the
 * zones found on its image. text_of builds such a page from words and zones, calls
 * take_pdf_letters and writes the outcome as a short string. The zones are only a proposal: the
 * cases show them joined, split or added to where the PDF's words ask for it. The last test takes
 * the other path, in which letters already read are corrected by those of the file.
 */
#include "host/page/pdf_text.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "host/page/page.h"
#include "host/page/pdf_corrections.h"

namespace tevk {
namespace {

struct TestWord {
  std::u16string text;
  int left, baseline;
  // Serves both as the height of the letter boxes and as the font size.
  int capital = 20;
  // Quarter turns of the word; with 3 its letters climb the page.
  int turns = 0;
};

/// Letters are 10 pixels wide and stand 12 apart; the page has the zones. Answers its text, with the number of a zone
/// before its first line.
std::string text_of(const std::vector<TestWord>& words, const std::vector<tagRECT>& zones) {
  CPage page;
  page.load(CImage(1000, 600, 1));
  auto info = std::make_unique<PdfPageInfo>();
  info->textual = true;
  for (const TestWord& word : words) {
    int along = 0;
    for (const char16_t code : word.text) {
      LETTER letter;
      letter.code = code;
      letter.font_size = static_cast<uint16_t>(word.capital);
      // In a word that runs up, the baseline rises from letter to letter and the left edge stays.
      // For a height of 20 from 200, the second letter stands at 180.
      letter.baseline = static_cast<uint16_t>(word.baseline - (word.turns == 3 ? along : 0));
      // Marks the first letter of a word as having a space before it.
      letter.space_count = along == 0;
      const int left = word.left + (word.turns == 0 ? along : 0);
      letter.set_box({left, letter.baseline - word.capital, left + 10, letter.baseline});
      info->letters.AddLetter(letter);
      // Runs parallel to the letters, so an entry is added for each of them, in the same order.
      info->quarter_turns.push_back(static_cast<uint8_t>(word.turns));
      along += word.turns == 0 ? 12 : word.capital;
    }
  }
  page.SetPdfInfo(std::move(info));
  for (const tagRECT& rect : zones) {
    CZone zone;
    zone.SetRect(rect);
    page.InsertOCRZone(page.OCRZoneCount(), zone);
  }
  take_pdf_letters(page);

  std::string text;
  // No zone has this number, so the first letter puts its zone in front.
  int zone = -1;
  for (const LETTER& letter : page.GetLetters().GetText()) {
    if (letter.zone != zone) text += std::to_string(zone = letter.zone) + ": ";
    text += letter.is_line_end() ? "/" : std::string(1, static_cast<char>(letter.code));
  }
  return text;
}

TEST(PdfText, StandsInItsZonesLineByLine) {
  // The 100 pixels between the two columns keep them apart. Zones only 5 pixels apart, cut between
  // the words of a line, are joined in the cases below.
  const std::vector<tagRECT> column{{0, 0, 400, 300}}, columns{{0, 0, 400, 300}, {500, 0, 900, 300}};
  const struct {
    const char* what;
    std::vector<TestWord> words;
    std::vector<tagRECT> zones;
    // Numbers count the zones of the outcome, not those given: words that lie in no zone get one
    // of their own, and the column to the right becomes 2.
    std::string text;
  } cases[] = {
      {"drawn in any order",
       {{u"c", 10, 90}, {u"b", 60, 50}, {u"d", 510, 50}, {u"a", 10, 50}},
       columns,
       "0: a b/c/1: d/"},
      {"a raised sign", {{u"x", 10, 50}, {u"2", 22, 40, 12}, {u"y", 50, 50}}, column, "0: x 2 y/"},
      {"small lines beside a large sign",
       {{u"{", 10, 70, 60}, {u"ab", 30, 36}, {u"cd", 30, 66}},
       column,
       "0: { ab/cd/"},
      {"a word over the edge of its zone", {{u"abcd", 370, 50}}, column, "0: abcd/"},
      {"a word beside a zone", {{u"ab", 380, 50}, {u"c", 430, 50}}, column, "0: ab c/"},
      {"words in no zone",
       {{u"a", 10, 50}, {u"b", 10, 400}, {u"c", 40, 400}, {u"d", 510, 50}},
       columns,
       "0: a/1: b c/2: d/"},
      {"a label found apart",
       {{u"1", 410, 50}, {u"abc", 435, 50}, {u"de", 435, 90}},
       {{400, 0, 425, 300}, {430, 0, 900, 300}},
       "0: 1 abc/de/"},
      {"white that runs down between words",
       {{u"ab", 10, 50}, {u"cd", 50, 50}, {u"ef", 10, 90}, {u"gh", 50, 90}},
       {{0, 0, 40, 300}, {45, 0, 400, 300}},
       "0: ab cd/ef gh/"},
      {"a list whose numbers and dots were found apart",
       {{u"1.1", 10, 50}, {u"ab", 100, 50}, {u".", 150, 50}, {u".", 180, 50}, {u".", 210, 50}, {u"c", 10, 400}},
       {{0, 0, 60, 300}, {0, 350, 400, 450}, {90, 0, 400, 300}},
       "0: 1.1 ab . . ./1: c/"},
      {"a line that runs up", {{u"ab", 100, 200, 20, 3}, {u"cd", 10, 50}}, column, "0: cd/ab/"},
  };
  // Word order follows the place on the page. A word that starts at 370 and passes the zone's edge
  // at 400 is kept whole, and a line that runs up comes after the level ones.
  for (const auto& c : cases) EXPECT_EQ(text_of(c.words, c.zones), c.text) << c.what;
}

TEST(PdfText, LeavesAZoneThatTheFileDrawsInTwoParts) {
  // A caption over two columns, the first column, and the second one, whose heading was found with the caption.
  std::vector<TestWord> words{{u"caption", 350, 50}};
  // Three lines of 20 words, drawn between the caption and the heading. Their right end also
  // reaches into the caption's zone.
  for (int i = 0; i < 60; ++i) words.push_back({u"a", 10 + 20 * (i % 20), 100 + 30 * (i / 20)});
  words.push_back({u"HEAD", 510, 100, 30});
  EXPECT_TRUE(text_of(words, {{300, 0, 900, 110}, {0, 60, 420, 300}}).starts_with("0: caption/1: a a"));
  // The heading lies in the caption's zone, yet must come last and in a new zone, behind the
  // column that the file draws before it.
  EXPECT_TRUE(text_of(words, {{300, 0, 900, 110}, {0, 60, 420, 300}}).ends_with(" a/2: HEAD/"));
}

TEST(PdfText, TakesThePlaceOfWhatWasReadThere) {
  CPage page;
  page.load(CImage(1000, 600, 1));
  CZone zone;
  zone.SetRect({0, 0, 900, 300});
  page.InsertOCRZone(0, zone);
  const auto add = [](CLetterCont& letters, int left, std::u16string_view text) {
    for (const char16_t code : text) {
      LETTER letter;
      letter.code = code;
      letter.font_size = 20;
      letter.baseline = 50;
      // True for the first letter alone, as no word used here repeats its first sign.
      letter.space_count = code == text.front();
      letter.set_box({left, 30, left + 10, 50});
      letters.AddLetter(letter);
      left += 12;
    }
  };
  add(page.GetLetters(), 10, u"Name");
  page.GetLetters().AddSpace(90, 1, false);
  add(page.GetLetters(), 90, u"T1de");
  page.GetLetters().AddLineEnd();
  auto told = std::make_unique<PdfPageInfo>();
  add(told->letters, 90, u"Tide");
  // Has no counterpart among the letters read, so it must be added, and before the line end.
  add(told->letters, 150, u"x");  // too faint to be read
  page.SetPdfInfo(std::move(told));
  // "T1de" shares its place with "Tide" and is replaced. The file has nothing where "Name" stands,
  // so that word stays as it was read.
  correct_by_pdf_letters(page);
  EXPECT_EQ(page.GetLetters().ToUtf8(), "Name Tide x\n");
}

}  // namespace
}  // namespace tevk
