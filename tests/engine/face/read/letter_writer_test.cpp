/*
 * Turns lines that count as already read into letters and checks their text, boxes, ends and
 * certainty. ReadRegion builds groups and words from a string and accepts each word as it stands;
 * a test then changes groups, choices or words, and write runs the letter writer over the regions
 * in the order given. Group numbers are positions in the string with spaces included, so in "ab cd
 * e" group 5 is the second gap. Words are numbered apart from that, through word_positions.
 */
#include "engine/face/read/letter_writer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "engine/face/read/marked_noise.h"
#include "engine/model/fonts/font_record.h"
#include "engine/model/fonts/font_statistics.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

/// A region whose words were all taken as they stand.
class ReadRegion : public ReadLine {
 public:
  // Finds the words through the graph nodes that start with a group. The extra 1 steps over the
  // space between words: "ab cd e" gives the group ranges 0 to 2, 3 to 5 and 6 to 7, ends
  // excluded.
  explicit ReadRegion(const std::u16string& text) : ReadLine(text) {
    int first = 0;
    for (const WORD_GRAPH_NODE* node : graph_nodes) {
      if (!node->first_group) continue;
      take_word(*node->outgoing.front(), first, first + node->group_count);
      first += node->group_count + 1;
    }
  }

 private:
  // The reading is kept in the word's own list, and word_positions pairs the two as the accepted
  // result.
  void take_word(WORD_ARC& word, int first, int end) {
    auto* reading = new WORD_CHOICE;
    word_set_entries(*reading, entries_of(*this, first, end));
    word_list_insert(reading, word.words);
    word_positions.push_back({&word, reading});
  }
};

CLetterCont write(std::initializer_list<POLY_REGN*> regions, const CPage& page = CPage()) {
  ISLIST<POLY_REGN> list;
  for (POLY_REGN* region : regions) list.append_at_end(region);
  CLetterCont letters;
  write_page_letters(list, page, letters);
  return letters;
}

TEST(LetterWriter, PartsWordsLinesAndRegions) {
  ReadRegion text(u"ab cd e"), next(u"f");
  text.group(5).flags.set(GroupFlag::line_end);
  const CLetterCont letters = write({&text, &next});
  // Group 5 carries the line end, so a line break replaces that gap. The first region's last group
  // has no such flag, and a plain space parts it from the next region.
  EXPECT_EQ(letters.ToUtf8(), "ab cd\ne f\n");
  EXPECT_TRUE(letters.GetText()[1].ends.has(LetterEnd::Word));
  EXPECT_TRUE(letters.GetText().back().ends.has(LetterEnd::Page));
  EXPECT_EQ(letters.GetText()[0].box(), I2BOX(0, 80, 10, 100));
  EXPECT_EQ(letters.GetText()[0].baseline, 100);
}

TEST(LetterWriter, KeepsLineEndsBehindWhatWasntRead) {
  ReadRegion text(u"ab cd e");
  text.group(5).flags.set(GroupFlag::line_end);
  // Drops "cd" as if it hadn't been read. The line end sits on the gap behind it and must still
  // part "ab" from "e".
  text.word_positions.erase(text.word_positions.begin() + 1);
  EXPECT_EQ(write({&text}).ToUtf8(), "ab\ne\n");
}

TEST(LetterWriter, MarksNoiseUntilItIsDropped) {
  struct Case {
    std::vector<int> noise, line_ends;  // words, and groups
    std::string text;
  };
  // In "ab c d" the gaps are groups 2 and 4, and the words are 0 to 2. When "c" is dropped, a line
  // end on either side of it survives as one break, and without one a single space remains. Noise
  // at the start or end of the text leaves no stray space or break.
  for (const auto& [noise, line_ends, text] : {Case{{}, {}, "ab c d\n"},
                                               {{1}, {}, "ab d\n"},
                                               {{1}, {2}, "ab\nd\n"},
                                               {{1}, {4}, "ab\nd\n"},
                                               {{0}, {2}, "c d\n"},
                                               {{2}, {}, "ab c\n"},
                                               {{1, 2}, {2, 4}, "ab\n"},
                                               {{0, 1, 2}, {4}, ""}}) {
    ReadRegion region(u"ab c d");
    for (const int word : noise) region.word_positions[word].word->flags.set(ArcFlag::junk);
    for (const int group : line_ends) region.group(group).flags.set(GroupFlag::line_end);
    CLetterCont letters = write({&region});
    // The writer itself leaves nothing out: a, b, c and d are all there until the marked noise is
    // dropped.
    EXPECT_EQ(std::ranges::count_if(letters.GetText(), [](const LETTER& letter) { return !letter.is_space(); }), 4);
    drop_marked_noise(letters, 0);
    EXPECT_EQ(letters.ToUtf8(), text);
    // The page end has to move to the last letter that is left. The test for empty comes first
    // because back() needs a letter.
    EXPECT_TRUE(letters.empty() || letters.GetText().back().ends.has(LetterEnd::Page));
  }
}

TEST(LetterWriter, ReadsAGapAsItsGroupSays) {
  ReadRegion text(u"a b");
  choice_set_code(*text.result(1).choices.front(), kNoSpaceChoice);
  EXPECT_EQ(write({&text}).ToUtf8(), "ab\n");
  // Puts the space back for the second part of the test, where the flag on the same group widens
  // the gap to two spaces.
  choice_set_code(*text.result(1).choices.front(), kSpaceChoice);
  text.group(1).flags.set(GroupFlag::line_end_in_row);  // another column follows
  EXPECT_EQ(write({&text}).ToUtf8(), "a  b\n");
}

TEST(LetterWriter, PartsLigaturesAndOffersOtherReadings) {
  ReadRegion text(u"xy");
  choice_set_codes(*text.result(0).choices.front(), u"ffi");
  // The rejected code is added to show that it isn't offered as another reading; of these two, "v"
  // alone comes back.
  for (const char16_t code : {u'v', kRejectCode}) {
    text.result(1).choices.append_at_end(choice_new(choice_init_from_score(code, CHOICE_SOURCE::RCOMB, -900)));
  }
  for (CHOICE* choice : text.result(1).choices) choice->flags.set(ChoiceFlag::scored);
  const CLetterCont letters = write({&text});
  EXPECT_EQ(letters.ToUtf8(), "ffiy\n");
  // One group gave three letters, so they share its box. That makes "y" letter 3, whose other
  // readings are asked for next.
  EXPECT_EQ(letters.GetText()[2].box(), letters.GetText()[0].box());
  const std::span<const std::u16string> others = letters.Alternatives(letters.GetText()[3]);
  EXPECT_EQ(std::vector(others.begin(), others.end()), std::vector<std::u16string>{u"v"});
}

// Groups 1 and 15 are the two x, each read as "1/2". The first follows a 1 directly and is parted
// from it by a space, while "12/3" has no raised digits and stays whole.
TEST(LetterWriter, PartsFractionsFromWholeNumbers) {
  ReadRegion text(u"1x 12/3 311/16 x");
  for (const int i : {1, 15}) choice_set_codes(*text.result(i).choices.front(), u"1/2");
  // Groups 9 and 10 are the two ones of "311/16". Their bottom at 90, above the baseline at 100,
  // is what tells 3 11/16 from 311/16.
  for (const int i : {9, 10}) text.result(i).box.bottom = 90;  // a raised numerator
  const CLetterCont letters = write({&text});
  EXPECT_EQ(letters.ToUtf8(), "1 1/2 12/3 3 11/16 1/2\n");
  EXPECT_TRUE(letters.GetText()[0].ends.has(LetterEnd::Word));
}

TEST(LetterWriter, LeavesOutEmptyCheckBoxes) {
  constexpr I2BOX kBox(100, 80, 130, 110);
  const auto text_with = [&](const I2BOX& ink) {
    CPage page;
    CImage image(400, 200, 1);
    image.SetRect(tagRECT{kBox.left, kBox.top, kBox.right, kBox.bottom});
    // Clearing the inside leaves a frame 3 pixels thick. The mark has to be drawn after this, or
    // it would be wiped out again.
    image.ClearRect(tagRECT{kBox.left + 3, kBox.top + 3, kBox.right - 3, kBox.bottom - 3});
    image.SetRect(tagRECT{ink.left, ink.top, ink.right, ink.bottom});
    page.load(image);
    ReadRegion text(u"E ] no");
    // The sides became two words.
    text.word_positions[0].word->box = {kBox.left, kBox.top, kBox.left + 12, kBox.bottom};
    // The words cover the left 12 and the right 18 pixels of the box, so neither has the shape of
    // a check box alone; it shows when they are taken together.
    text.word_positions[1].word->box = {kBox.left + 12, kBox.top, kBox.right, kBox.bottom};
    return write({&text}, page).ToUtf8();
  };
  EXPECT_EQ(text_with({}), "no\n");
  EXPECT_EQ(text_with({112, 90, 118, 100}), "E ] no\n") << "a box with a mark";
}

TEST(LetterWriter, TellsZoneDictionaryAndCertainty) {
  ReadRegion sure(u"a"), unsure(u"b");
  WORD_CHOICE& reading = *sure.word_positions.front().choice;
  reading.kind = WordKind::system_dictionary;
  reading.flags.set(WordFlag::head);
  unsure.result(0).choices.front()->CLP = -2466;  // even odds
  CPage page;
  CZone zone;
  // The zones are added in the opposite order to the regions that are written, so a letter's zone
  // number must come from the zone's region pointer and not from its place in the list.
  for (ReadRegion* region : {&unsure, &sure}) {
    zone.SetRect({0, 0, 10, 10});
    zone.region = region;
    page.InsertOCRZone(page.OCRZoneCount(), zone);
  }
  const CLetterCont letters = write({&sure, &unsure}, page);
  // Letter 1 is the space between the two regions.
  const LETTER &a = letters.GetText()[0], &b = letters.GetText()[2];
  EXPECT_EQ(a.zone, 1);
  EXPECT_TRUE(a.in_dictionary());
  EXPECT_EQ(a.confidence(), 0);
  EXPECT_EQ(b.zone, 0);
  EXPECT_FALSE(b.in_dictionary());
  // Lower is surer here: the untouched reading of "a" gives 0, the doubtful one of "b" gives 49.
  EXPECT_EQ(b.confidence(), 49);
}

TEST(LetterWriter, TellsTheHeightOfCapitalsWhereThereAreEnough) {
  ReadRegion text(u"a");
  text.graph_nodes.front()->font = 1;
  // With two samples of upper case the size comes from the 20 cap heights of 34; a third sample is
  // enough for the upper case height of 30 to win.
  for (const auto& [capitals, size] : {std::pair(2, 34), {3, 30}}) {
    DLIST<FONT_RECORD> fonts;
    auto* font = new FONT_RECORD;
    for (int i = 0; i < 20; ++i) stat_block_add(font->heights[kCapHeight], 34);
    for (int i = 0; i < capitals; ++i) stat_block_add(font->heights[kUpperCaseHeight], 30);
    fonts.append_at_end(font);
    fonttab_build(page_fonts(), fonts, {});
    EXPECT_EQ(write({&text}).GetText()[0].font_size, size) << capitals;
  }
  // The font table is shared beyond this test, so it is emptied for those that follow.
  fonttab_clear(page_fonts());
}

}  // namespace
}  // namespace tevk
