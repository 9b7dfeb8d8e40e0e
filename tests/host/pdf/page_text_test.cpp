// What is told of the text of pages.
#include <gtest/gtest.h>

#include <limits>
#include <string>

#include "host/page/page.h"
#include "host/pdf/page_info.h"
#include "host/pdf/pdf_pages.h"
#include "host/text/utf8.h"
#include "tests/host/pdf/test_file.h"

namespace tevk {
namespace {

using namespace std::chrono_literals;

/// With the number of each letter's tag before it where that changes.
std::string shown(const PageText& page) {
  std::string text;
  // Starting at 0 leaves letters of tag 0 without a number when they come first.
  int tag = 0;
  for (const PdfLetter& letter : page.letters) {
    if (letter.traits.has(PdfLetterTrait::follows_space) && !text.empty()) text += ' ';
    if (letter.tag != tag) text += std::to_string(letter.tag) + ':';
    tag = letter.tag;
    text += utf8_from_utf16({&letter.code, 1});
  }
  return text;
}

/// Of a file with one page.
PageText text_of(const std::string& file) { return PdfPages(as_bytes(file), "x").load_page(0).text; }

TEST(PageText, HoldsWhatAReaderSees) {
  const std::string picture =
      stream("/Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray", "q");
  // At font size 10, -300 in a TJ array moves 3 points on, which counts as a space, while 50 moves
  // half a point back and does not.
  const std::string begin = "BT /F 10 Tf 5 20 Td ";
  // Td counts from the start of the line, not from the end of the last text. G, r and u of
  // Helvetica take 16.67 points, the u from 11.11 on, so the accent at 12.2 lands above the u and
  // the n at 16.7 follows it. With the raised and the lowered sign, 5 0 Td brings the 2 back to
  // where the 1 began.
  const struct {
    const char* what;
    std::string contents, text;
  } cases[] = {
      {"a drawn space", begin + "(one two) Tj ET", "one two"},
      {"room for a space", begin + "[(one) -300 (two) 50 (s)] TJ ET", "one twos"},
      {"a new line", begin + "(one) Tj 0 -12 Td (two) Tj ET", "one two"},
      {"bold print made of two", begin + "(one) Tj ET BT /F 10 Tf 5.3 20 Td (one) Tj ET", "one"},
      {"an accent drawn apart", begin + "(Gru) Tj 12.2 0 Td (\\310) Tj 4.5 0 Td (n) Tj ET", "Grün"},
      {"the number of a note", begin + "/F 6 Tf 4 Ts (1) Tj /F 10 Tf 0 Ts (See) Tj ET", "1 See"},
      {"a power", begin + "(x) Tj /F 6 Tf 4 Ts (2) Tj /F 10 Tf 0 Ts ( y) Tj ET", "x2 y"},
      {"a raised sign over a lowered one",
       begin + "(x) Tj /F 6 Tf -3 Ts (1) Tj 5 0 Td 4 Ts (2) Tj /F 10 Tf 0 Ts ( y) Tj ET", "x12 y"},
      {"text without ink", begin + "3 Tr (none) Tj 0 Tr (one) Tj ET", "one"},
      {"text beside the page", begin + "(one) Tj 90 0 Td (none) Tj ET", "one"},
      {"text under a picture", begin + "(none) Tj ET q 72 0 0 36 0 0 cm /X Do Q " + begin + "(one) Tj ET", "one"},
      {"text under a part of a picture", begin + "(one) Tj ET q 11 0 0 36 0 0 cm /X Do Q", "ne"},
  };
  // The picture is in each file but shows just where /X Do paints it. In the last case it is 11
  // points wide: the o runs from 5 to 10.56 and is covered, the n goes on to 16.12 and stays.
  for (const auto& c : cases) EXPECT_EQ(shown(text_of(pdf_file({{c.contents}}, picture))), c.text) << c.what;
}

// The page draws its pieces in another order than the structure tree has them, and the tree
// decides: MCID 1 comes first and MCID 0 last. The artifact is in no element, so it has tag 0 and
// leads the text.
TEST(PageText, ComesInTheOrderOfTheStructure) {
  const auto marked = [](const char* what, int number, const std::string& text, int y) {
    return std::string(what) + "<</MCID " + std::to_string(number) + ">>BDC BT /F 6 Tf 5 " + std::to_string(y) +
           " Td (" + text + ") Tj ET EMC ";
  };
  const std::string page = marked("/P", 0, "last", 2) + marked("/P", 1, "first", 30) + marked("/Span", 2, "goes", 24) +
                           marked("/Span", 3, "on", 18) + marked("/Lbl", 4, "1.", 12) + marked("/LBody", 5, "item", 8) +
                           "/Artifact BMC BT /F 6 Tf 40 2 Td (page) Tj ET EMC";
  // The first page that pdf_file writes is object 4, so /Pg points to it.
  const auto element = [](const std::string& type, const std::string& kids) {
    return "<</Type/StructElem/S/" + type + "/Pg 4 0 R/K[" + kids + "]>>";
  };
  const std::string list = element("L", element("LI", element("Lbl", "4") + element("LBody", "5")));
  // MCID 3 hangs directly below P, beside a Span with MCID 2, and both still share one tag.
  const std::string structure = "/StructTreeRoot<</RoleMap<</Heading/H1>>/K " +
                                element("Document", element("Heading", "1") + element("P", element("Span", "2") + "3") +
                                                        list + element("P", "0")) +
                                ">>";
  const PageText text = text_of(pdf_file({{page}}, "null", "", structure));
  EXPECT_EQ(shown(text), "page 1:first 2:goes on 3:1. item 4:last");
  ASSERT_EQ(text.tags.size(), 4u);
  // The tag of a letter counts from 1: tag 2 is tags[1] and tag 3 is tags[2].
  EXPECT_EQ(text.tags[1].kind, PdfTagKind::text);
  EXPECT_EQ(text.tags[2].kind, PdfTagKind::list);
  EXPECT_NE(text.tags[2].item, 0u);
  EXPECT_TRUE(text.letters.front().traits.has(PdfLetterTrait::is_artifact));
}

// Title, dots and number are drawn in one go, and title and number belong to one P. With the dots
// moved to the front, a space has to stand where they were.
TEST(PageText, PartsATitleFromItsPageNumberWhereTheLeaderIsNoText) {
  const std::string page =
      "BT /F 6 Tf 5 20 Td /P<</MCID 0>>BDC (Quay) Tj EMC /Artifact BMC (.....) Tj EMC "
      "/P<</MCID 1>>BDC (7) Tj EMC ET";
  const std::string structure = "/StructTreeRoot<</K<</Type/StructElem/S/P/Pg 4 0 R/K[0 1]>>>>";
  EXPECT_EQ(shown(text_of(pdf_file({{page}}, "null", "", structure))), "..... 1:Quay 7");
}

TEST(PageText, HasEachRuleOnce) {
  const std::string twice = "5 5 m 30 5 l S 5 5 m 30 5 l S ", goes_on = "30.6 5 m 60 5 l S ",
                    other = "5 15 m 60 15 l S ";
  const PageText text = text_of(pdf_file({{"BT /F 10 Tf 5 20 Td (one) Tj ET " + twice + goes_on + other}}));
  ASSERT_EQ(text.rules.size(), 2u);
  for (const DrawnShape& rule : text.rules) EXPECT_NEAR(rule.box.width(), 55 * 300 / 72, 5);
}

TEST(PageText, LiesOnItsInkWhicheverWayThePageStands) {
  // Each matrix turns the text a quarter further, anticlockwise on the page.
  const struct {
    const char* matrix;
    int turns;
  } cases[] = {{"1 0 0 1 5 10", 0}, {"0 1 -1 0 40 2", 1}, {"-1 0 0 -1 60 20", 2}, {"0 -1 1 0 10 30", 3}};
  for (const auto& c : cases) {
    const std::string file = pdf_file({{"BT /F 12 Tf " + std::string(c.matrix) + " Tm (HEH) Tj ET"}});
    PdfPage loaded = PdfPages(as_bytes(file), "x").load_page(0);
    CPage page;
    page.load(std::move(loaded.image), loaded.size);
    const std::unique_ptr<PdfPageInfo> info = page_info(loaded.text, page);
    ASSERT_TRUE(info) << c.matrix;
    EXPECT_EQ(page.GetRotation(), c.turns);
    ASSERT_EQ(info->letters.size(), 3);
    // The letter boxes are looked up in this image, so both have to be turned alike.
    const CImage& ink = *page.GetImage(kOcrImage);
    for (const LETTER& letter : info->letters.GetText()) {
      // The left stem of an E or H, and the paper before it.
      EXPECT_EQ(ink.GetPixel(letter.left + 3, letter.top + letter.height / 4), 1u) << c.matrix;
      EXPECT_EQ(ink.GetPixel(letter.left - 4, letter.top + letter.height / 4), 0u) << c.matrix;
      // Neither H nor E goes below the line, so the box ends at the baseline.
      EXPECT_NEAR(letter.baseline, letter.bottom(), 2);
      EXPECT_NEAR(letter.font_size, letter.height, 4);
    }
  }
}

TEST(PageText, IsLeftToTheEngineWhereItLiesAskew) {
  const std::string file = pdf_file({{"BT /F 4 Tf .87 .5 -.5 .87 5 5 Tm (PLEASE CLOSE THE DOOR) Tj ET"}});
  PdfPage loaded = PdfPages(as_bytes(file), "x").load_page(0);
  CPage page;
  page.load(std::move(loaded.image), loaded.size);
  // The text rises by .5 over .87, about 30 degrees; 577 is the tangent of 30 degrees in
  // thousandths.
  EXPECT_NEAR(page.GetActSlope(), 577, 30);
  EXPECT_EQ(page_info(loaded.text, page), nullptr);
}

TEST(PageText, IsRefusedWhenItCantBeTrue) {
  PageText sound;
  sound.letters.resize(2);
  for (PdfLetter& letter : sound.letters) letter.code = u'a';
  PageText no_such_tag = sound, no_place = sound;
  // The text has no tags at all, so tag 1 points past their end.
  no_such_tag.letters[1].tag = 1;
  no_place.letters[1].ink.left = std::numeric_limits<float>::quiet_NaN();
  const auto comes = [](const PageText& text) {
    HelperProcess process([&](const HelperProcess::Send& send) { send_text(text, send); });
    PageText received;
    const bool is_received = receive_text(received, process, 10s);
    // A refused text must leave no letters behind in received.
    EXPECT_EQ(received.letters.size(), is_received ? text.letters.size() : 0);
    return is_received;
  };
  EXPECT_TRUE(comes(sound));
  EXPECT_FALSE(comes(no_such_tag));
  EXPECT_FALSE(comes(no_place));
  HelperProcess boasting([](const HelperProcess::Send& send) {
    // A count of 4,294,967,295 with nothing after it has to end in a refusal.
    const uint32_t count = std::numeric_limits<uint32_t>::max();
    send(&count, sizeof count);
  });
  PageText received;
  EXPECT_FALSE(receive_text(received, boasting, 10s));
}

}  // namespace
}  // namespace tevk
