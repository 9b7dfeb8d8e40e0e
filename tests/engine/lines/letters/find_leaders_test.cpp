/*
 * Runs FindLeaders on pages of text with lines in the outline tree and reads the outcome from the
 * marks of LinedPage. Lines below letters have to turn into underlines, lines in the gaps beside
 * text into leaders, and what fits neither must leave the text alone. Positions follow from
 * letters 20 wide and 30 high.
 */
#include "engine/lines/letters/find_leaders.h"

#include <gtest/gtest.h>

#include "tests/engine/lines/lined_page.h"

namespace tevk {
namespace {

// The zone spans nearly the whole page, so a test that uses this type need not care about zones.
struct Leaders : LinedPage {
  Leaders() { add_zone({0, 0, 1900, 1900}); }
  std::string found(bool keep_partly_underlined = false) {
    FindLeaders(page, tree, keep_partly_underlined);
    return marks();
  }
  const LETTER& letter(int index) { return page.GetLetters().GetText()[index]; }
};

// With the baseline at 100, a line at 104 underlines, while one at 119 is too far down and one at
// 90 crosses the letters. "words" stands from 200 to 300, which the line from 195 to 305 covers
// without touching its neighbours. The 12 pixels under a lone "l" are no underline.
TEST(FindLeadersTest, LinesBelowLettersUnderlineThem) {
  struct {
    const char* text;
    float from, to, y;
    const char* marks;
  } cases[] = {
      {"underline", 95, 280, 104, "_________|"},
      {"to the margin", 95, 500, 104, "______________|"},
      {"some words here", 195, 305, 104, "some _____ here|"},
      {"crossed", 105, 235, 90, "crossed|"},
      {"l", 104, 116, 104, "l|"},
      {"far", 95, 160, 119, "far|"},
  };
  for (const auto& c : cases) {
    Leaders page;
    page.add_text(100, 100, c.text);
    page.add_line({c.from, c.y}, {c.to, c.y});
    EXPECT_EQ(page.found(), c.marks) << c.text;
  }
}

TEST(FindLeadersTest, AnUnderlineMayLieBelowTheZoneOfItsHeading) {
  // The heading ends at 280 and so does its zone. A line that goes 2 pixels further belongs to it,
  // one that runs on to 1500 does not.
  for (const float right : {282.0f, 1500.0f}) {
    LinedPage page;
    page.add_zone({100, 68, 280, 101});
    page.add_text(100, 100, "A heading");
    page.add_line({98, 107}, {right, 107});
    FindLeaders(page.page, page.tree, false);
    EXPECT_EQ(page.marks(), right < 300 ? "_________|" : "A heading|") << "a rule across the page is none";
  }
}

TEST(FindLeadersTest, LinesOfThePageBecomeUnderlinesWithTheirLetters) {
  Leaders page;
  page.add_text(100, 100, "underline");
  page.add_line({95, 104}, {280, 104});
  // Two lines of the page with the same ends: the first lies where the tree has its line, the
  // second 200 rows below the baseline.
  for (int y : {104, 300}) {
    RLINE line;
    line.x1 = 95, line.x2 = 280, line.y1 = line.y2 = y;
    line.flags = PageLineFlag::Horizontal;
    page.page.AppendLine(line);
  }
  page.found();
  const PageLineKind below_letters = page.page.Line(0).kind, elsewhere = page.page.Line(1).kind;
  EXPECT_EQ(below_letters, PageLineKind::Underline);
  EXPECT_EQ(elsewhere, PageLineKind::Undefined);
}

// Of ten letters, three underlined ones are enough to underline all; two lose their style, unless
// keep_partly_underlined is set, which leaves them as they were.
TEST(FindLeadersTest, WordsAreUnderlinedAsAWholeOrNotAtAll) {
  struct {
    int underlined;
    bool keep;
    const char* marks;
  } cases[] = {{3, false, "__________|"}, {2, false, "underlined|"}, {2, true, "__derlined|"}};
  for (const auto& c : cases) {
    Leaders page;
    page.add_text(100, 100, "underlined");
    for (LETTER& letter : page.page.GetLetters().GetText().first(c.underlined)) {
      letter.style.set(LetterStyle::Underlined);
    }
    EXPECT_EQ(page.found(c.keep), c.marks);
  }
}

TEST(FindLeadersTest, LinesBesideTextLeadToIt) {
  Leaders behind;
  // "Chapter" ends at 240 and the tab goes on at 400, so the line from 250 to 380 lies in the gap.
  // The tab is letter 7 and becomes the leader.
  behind.add_text(100, 100, "Chapter\t12");
  behind.add_line({250, 98}, {380, 98});
  EXPECT_EQ(behind.found(), "Chapter= 12|");
  EXPECT_EQ(behind.letter(7).leader, LeaderKind::Solid);
  EXPECT_EQ(behind.letter(7).space_count, 7) << "as many letters as would fit";

  Leaders before;
  before.add_text(420, 100, "Name");
  before.add_line({100, 98}, {400, 98}).style = ClumpStyle::dashed;
  EXPECT_EQ(before.found(), "= Name|");
  EXPECT_EQ(before.letter(0).leader, LeaderKind::Dashed);
}

// The dotted line in the second row makes that gap a leader. The long runs of dots above and below
// follow it, but the three dots of the last row stay text.
TEST(FindLeadersTest, DotsThatWereReadBecomeLeadersInAColumnOfLeaders) {
  Leaders page;
  page.add_text(100, 100, "One........... 1");
  page.add_text(100, 200, "Two\t2");
  page.add_text(100, 300, "Three......... 3");
  page.add_text(100, 400, "Four... 4");
  page.add_line({170, 198}, {380, 198}).style = ClumpStyle::dotted;
  EXPECT_EQ(page.found(), "One= 1|Two= 2|Three= 3|Four... 4|");
}

}  // namespace
}  // namespace tevk
