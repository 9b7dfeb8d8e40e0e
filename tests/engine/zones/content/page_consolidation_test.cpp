/*
 * Runs ConsolidatePage on small drawn pages and checks which zones are left and of what type.
 * Zones come with or without letters, and the result is read as a string with one letter for each
 * zone in page order, so a missing letter means a dropped zone. Later tests add what else has a
 * say: the descriptor, the user's flag, frames and PDF data.
 */
#include "engine/zones/content/page_consolidation.h"

#include <gtest/gtest.h>

#include <string>

#include "tests/engine/zones/drawn_page.h"

namespace tevk {
namespace {

/// A letter for each zone of the page: text, table, picture.
std::string kinds_of(const CPage& page) {
  std::string kinds;
  // The type's number is the index into the string, so it must be 0, 1 or 2.
  for (int i = 0; i < page.OCRZoneCount(); ++i) kinds += "TBP"[page.OCRZone(i).type];
  return kinds;
}

/// Adds a zone and fills it with a line of letters of the given confidence value: 0 is sure, 99 doubtful.
void add_text(DrawnPage& page, const tagRECT& zone, std::u16string_view text, int confidence) {
  // Comes before the letters, as add_letter assigns them to the last zone.
  page.add_zone(zone);
  int left = zone.left;
  for (const char16_t code : text) {
    // Rounds down: 15 letters on 200 pixels get 13 each and leave 5 free at the right.
    const int width = zone.width() / static_cast<int>(text.size());
    page.add_letter(code, {left, zone.top, left + width, zone.bottom}).set_confidence(confidence);
    left += width;
  }
  page.GetLetters().AddLineEnd();
}

// Without letters the size decides: 60 x 60 goes, 200 x 200 becomes a picture. With letters, doubt
// alone doesn't remove a zone, and certainty doesn't save one, as the dot shows.
TEST(PageConsolidation, ZonesWithoutTextGoOrBecomePictures) {
  struct {
    const char* what;
    tagRECT zone;
    std::u16string_view text;
    int confidence;
    std::string kinds;
  } cases[] = {
      {"a speck without letters", {400, 400, 460, 460}, u"", 0, ""},
      {"a large area without letters", {400, 400, 600, 600}, u"", 0, "P"},
      {"a word", {400, 400, 480, 430}, u"word", 10, "T"},
      {"a doubtful word", {400, 400, 480, 430}, u"word", 90, "T"},
      {"a doubtful letter that fills its zone", {400, 400, 420, 430}, u"a", 90, "T"},
      {"a wide dot", {400, 400, 460, 430}, u".", 0, ""},
      {"a page number", {400, 400, 460, 430}, u"-7-", 99, "T"},
      {"a row of strokes", {400, 400, 480, 460}, u"iiii", 90, ""},
      {"numbers of equations", {400, 400, 600, 900}, u"(1.1)(1.2)(1.3)", 50, "T"},
      {"Russian", {400, 400, 480, 430}, u"аргу", 10, "T"},
  };
  for (const auto& c : cases) {
    DrawnPage page;
    // A zone without text gets no line end either, so the page has no letters at all.
    if (c.text.empty()) {
      page.add_zone(c.zone);
    } else {
      add_text(page, c.zone, c.text, c.confidence);
    }
    EXPECT_EQ(ConsolidatePage(page, kAutomaticDescriptor), 0);
    EXPECT_EQ(kinds_of(page), c.kinds) << c.what;
  }
}

TEST(PageConsolidation, LettersFollowTheirZones) {
  DrawnPage page;
  page.add_zone({100, 100, 300, 300});  // becomes a picture
  // Too small for a picture, so it is dropped and the zones after it move up.
  page.add_zone({500, 500, 540, 540});
  add_text(page, {100, 800, 300, 830}, u"the last", 0);
  ConsolidatePage(page, kAutomaticDescriptor);
  EXPECT_EQ(kinds_of(page), "PT");
  // The text was in zone 2 and is now in zone 1; its letters must be renumbered or they would
  // point past the last zone.
  EXPECT_EQ(page.GetLetters().GetText()[0].zone, 1);
}

TEST(PageConsolidation, PicturesThatNobodySearchesGo) {
  DrawnPage page;
  page.add_zone({400, 400, 600, 600});
  page.add_zone({100, 100, 300, 300});
  // Both zones are empty and equally large, so this flag alone makes the difference.
  page.SetOCRZoneZflags(1, ZoneFlag::User, true);
  ConsolidatePage(page, make_descriptor(kSearched, kSearched, kNotSearched));
  EXPECT_EQ(kinds_of(page), "T") << "the user's zone stays as it is";
}

TEST(PageConsolidation, NoiseInAFrameBelongsToTheDrawing) {
  DrawnPage page;
  // At 50 x 50 this would be dropped if it stood alone; the frame it shares with the drawing turns
  // it into a picture.
  page.add_zone({410, 410, 460, 460});
  page.add_zone(WT_GRAPHIC, {{500, 410, 590, 590}});
  CELL_INFO frame;
  frame.rect = {400, 400, 600, 600};
  page.AppendFrame(frame);
  ConsolidatePage(page, kAutomaticDescriptor);
  EXPECT_EQ(kinds_of(page), "PP");
}

TEST(PageConsolidation, OnPdfPagesMarksOfLettersDecide) {
  DrawnPage page;
  page.Attach(kOriginalImage, std::make_unique<CImage>(1000, 1000, 8));
  page.add_zone({400, 400, 600, 600});
  add_text(page, {100, 100, 300, 130}, u"ab", 0);
  add_text(page, {100, 200, 300, 230}, u"cd", 0);
  // Both texts have the same confidence, so only this mark tells them apart. Zone 1 is "ab", which
  // goes; "cd" stays.
  for (LETTER& letter : page.GetLetters().GetText()) letter.marks.set(LetterMark::Doubtful, letter.zone == 1);
  ConsolidatePage(page, kAutomaticDescriptor);
  EXPECT_EQ(kinds_of(page), "PT");
  EXPECT_EQ(page.GetLetters().size(), 3);
}

TEST(PageConsolidation, LabelsBesideDrawingsOfPdfPagesBelongToThem) {
  DrawnPage page;
  page.SetPdfInfo(std::make_unique<PdfPageInfo>());
  page.GetPdfInfo()->textual = true;
  page.add_zone(WT_GRAPHIC, {{300, 300, 700, 700}});
  // Lies within the drawing and becomes a picture although its letters are sure. The sentence, 100
  // pixels below the drawing, stays text.
  add_text(page, {400, 400, 440, 415}, u"km", 0);
  add_text(page, {100, 800, 900, 830}, u"Distances are told in kilometres.", 0);
  ConsolidatePage(page, kAutomaticDescriptor);
  EXPECT_EQ(kinds_of(page), "PPT");
}

}  // namespace
}  // namespace tevk
