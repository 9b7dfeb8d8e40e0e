/*
 * Reads pages with text that runs up or down beside or instead of level lines, and checks the
 * letters zone by zone. text_of picks the letters by the type of the zone they point to and checks
 * that their boxes lie in it. The tests also cover the debugging hook for reference texts, which
 * must run once for a page however many labels it has, and a marked zone that holds no text.
 */
#include "engine/face/read/side_reading.h"

#include <gtest/gtest.h>

#include "engine/debug/ground_truth.h"
#include "engine/face/exports.h"
#include "host/base/host_parameters.h"
#include "host/image/rotate.h"
#include "tests/host/image/printed_text.h"

namespace tevk {
namespace {

/// A page of text with a label on its right that runs up, and another one that runs down.
CImage page_with_labels() {
  const CImage text = printed_page(40);
  CImage page(text.x_size() + 400, text.y_size(), 1);
  page.CopyRect({0, 0}, text, {0, 0, text.x_size(), text.y_size()});
  const Face face(kFontFolder + "liberation/LiberationSans-Regular.ttf", 36);
  int x = text.x_size();
  for (const auto& [words, turns] : {std::pair(U"Hours of sun", 3), std::pair(U"Price in pounds", 1)}) {
    // The label is drawn level in an image as wide as its words and turned afterwards.
    CImage label(face.width(words), 60, 1);
    face.draw(label, 0, 40, words);
    label = rotated(label, turns);
    // x moves on by 100 before each label, and a turned label is 60 wide, so the two cover 100 to
    // 160 and 200 to 260 of the 400 added pixels.
    page.CopyRect({x += 100, 200}, label, {0, 0, label.x_size(), label.y_size()});
  }
  return page;
}

/// The text of the zones of a type, whose letters all lie in them.
std::string text_of(const CPage& page, const CLetterCont& letters, ZONETYPE type) {
  CLetterCont text;
  for (const LETTER& letter : letters.GetText()) {
    const CZone& zone = page.OCRZone(letter.zone);
    if (zone.type != type) continue;
    // Spaces are left out of the check; only letters with ink have to lie in their zone.
    EXPECT_TRUE(letter.is_space() || zone.RectInZone(to_rect(letter.box())));
    text.AddLetter(letter);
  }
  return text.ToUtf8();
}

TEST(SideReading, LabelsAreReadWhicheverWayTheyRunAndInAnyLanguage) {
  for (const char* language : {"English", "German"}) {
    CPage page;
    page.GetEnabledLanguages().set(find_language(language)->number);
    page.load(page_with_labels());
    CLetterCont letters;
    ASSERT_EQ(VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr), 0);
    EXPECT_EQ(text_of(page, letters, WT_LEFTTEXT), "Hours of sun\n");
    EXPECT_EQ(text_of(page, letters, WT_RIGHTTEXT), "Price in pounds\n");
    // The end of the page must stand on the very last letter, after the labels have been put with
    // the rest.
    EXPECT_TRUE(letters.GetText().back().ends.has(LetterEnd::Page));
  }
}

TEST(SideReading, LeavesTheComparisonWithAReferenceToThePageItself) {
  // The variable is static so that the lambda can count without a capture.
  static int runs = 0;
  set_ground_truth_run([](DLIST<POLY_BASE>&, ISLIST<POLY_REGN>&) { ++runs; });
  arg_t = "reference.txt";
  CPage page;
  page.load(page_with_labels());
  CLetterCont letters;
  EXPECT_EQ(VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr), 0);
  // The page has two labels to read besides its text, and none of them may start a comparison of
  // its own.
  EXPECT_EQ(runs, 1);
  EXPECT_EQ(arg_t.text(), "reference.txt");
  // Both settings are global and would reach the tests that follow. The checks above are EXPECT,
  // so a failed one does not skip this.
  arg_t = "";
  set_ground_truth_run(nullptr);
}

TEST(SideReading, LinesSideBySideAreOneText) {
  const CImage text = printed_page(40, 9);
  const CImage note = rotated(printed_page(30, 3), 3);
  // The sheet is as high as the higher of the two parts, so neither is cut off.
  CImage sheet(text.x_size() + note.x_size(), std::max(text.y_size(), note.y_size()), 1);
  sheet.CopyRect({0, 0}, text, {0, 0, text.x_size(), text.y_size()});
  sheet.CopyRect({text.x_size(), 0}, note, {0, 0, note.x_size(), note.y_size()});
  CPage page;
  page.load(sheet);
  CLetterCont letters;
  ASSERT_EQ(VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr), 0);
  const std::string line = "A page that is printed in one size for all to read.\n";
  // The note alone is compared: its three turned lines lie side by side and must come out as three
  // lines in their order.
  EXPECT_EQ(text_of(page, letters, WT_LEFTTEXT), line + line + line);
}

TEST(SideReading, AZoneWithoutTextBecomesAPicture) {
  CPage page;
  page.load(printed_page(40));
  CZone marked;
  marked.type = WT_LEFTTEXT;
  // The marked corner is narrow and the page has text elsewhere, yet no letter may be found: with
  // a zone of the user's, the rest is not searched.
  marked.SetRect({0, 0, 30, 300});
  page.InsertUserZone(0, marked);
  CLetterCont letters;
  ASSERT_EQ(VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr), 0);
  EXPECT_TRUE(letters.empty());
  ASSERT_EQ(page.OCRZoneCount(), 1);
  EXPECT_EQ(page.OCRZone(0).type, WT_GRAPHIC);
}

}  // namespace
}  // namespace tevk
