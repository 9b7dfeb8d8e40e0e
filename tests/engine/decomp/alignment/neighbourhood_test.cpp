/*
 * Checks how the direction of text is decided from the neighbours of each group, and how rows of
 * dots or dashes become rule lines. `classify` finds the groups of an inked page and passes them
 * on with the page's region. Results come back in three places: the return value tells whether the
 * text runs vertically, the groups carry flags and scores, and the region receives the rules. The
 * last test skips the page and builds a small region tree by hand.
 */
#include "engine/decomp/alignment/neighbourhood.h"

#include <gtest/gtest.h>

#include "engine/decomp/alignment/rotated_analysis.h"
#include "engine/run/run_state.h"
#include "host/image/rotate.h"
#include "tests/engine/decomp/groups/group_page.h"

namespace tevk {
namespace {

constexpr std::u32string_view kText[] = {U"Some plain text that is set in a few",
                                         U"lines of a paragraph, with marks and",
                                         U"letters of many kinds; nothing more",
                                         U"than that is needed to see which way", U"the reader has to turn the paper."};

CImage paragraph() {
  CImage image(620, 260, 1);
  const Face face = serif(30);
  for (int i = 0; i < 5; ++i) face.draw(image, 20, 50 + 40 * i, kText[i]);
  return image;
}

// Groups that become part of a rule leave `page.clumps`, so counts taken after this call cover
// only what remains.
bool classify(ClumpPage& page, bool force_rotated) {
  page.find_clumps();
  return classify_clumps_in_buckets({.box = page.box(), .region = page.region, .force_rotated = force_rotated},
                                    page.clumps);
}

std::size_t count_vertical(const ClumpPage& page) {
  std::size_t count = 0;
  for (const CHAR_GROUP* clump : page.clumps) count += clump->flags.has(GroupFlag::vertical_text);
  return count;
}

// The same paragraph is read upright and after a quarter turn. The check for more than 100 groups
// comes first because the shares below would mean little, or hold trivially, on an almost empty
// page.
TEST(NeighbourhoodTest, TellsWhichWayTextRuns) {
  for (const int turns : {0, 1}) {
    const CImage text = rotated(paragraph(), turns);
    ClumpPage page(text.x_size(), text.y_size());
    page.image = text;
    EXPECT_EQ(classify(page, true), turns == 1);
    const std::size_t letters = page.clumps.size();
    ASSERT_GT(letters, 100u);
    EXPECT_GE(turns == 1 ? count_vertical(page) : letters - count_vertical(page), letters * 9 / 10);
    // Vertical text has the scores of a row of text.
    std::size_t sure = 0;
    for (const CHAR_GROUP* clump : page.clumps) sure += clump->align_score >= 2;
    EXPECT_GE(sure, letters * 8 / 10);
  }
}

TEST(NeighbourhoodTest, OnlyLargePagesMakeRulesOfLeaders) {
  for (const int width : {1200, 3000}) {
    ClumpPage page(width, 400);
    const Face face = serif(30);
    std::size_t dots = 0;
    for (int i = 0; i < 3; ++i) {
      face.draw(page.image, 20, 60 + 60 * i, U"Contents");
      // Dots start at 200 and end at 998 in steps of 14, which makes 58 a row and 174 in all. The
      // narrow page must keep these besides its 30 characters, while the wide one keeps the
      // characters alone.
      for (int x = 200; x < 1000; x += 14, ++dots) page.ink(x, 56 + 60 * i, 4, 4);
      face.draw(page.image, 1030, 60 + 60 * i, U"47");
    }
    EXPECT_FALSE(classify(page, false));
    const bool is_large = width == 3000;
    EXPECT_EQ(page.region->rule_lines.size(), is_large ? 3u : 0u);
    EXPECT_EQ(page.clumps.size(), 3u * (8 + 2) + (is_large ? 0 : dots));
  }
}

TEST(NeighbourhoodTest, DashesBelowTextAreRulesOnAllPages) {
  for (const int width : {1200, 3000}) {
    ClumpPage page(width, 400);
    const Face face = serif(30);
    for (int i = 0; i < 3; ++i) {
      face.draw(page.image, 20, 60 + 60 * i, U"Words underlined by many short strokes");
      for (int x = 20; x < 600; x += 20) page.ink(x, 72 + 60 * i, 12, 3);
    }
    EXPECT_FALSE(classify(page, false));
    ASSERT_EQ(page.region->rule_lines.size(), 3u) << width;
    for (const CLUMP* rule : page.region->rule_lines) EXPECT_EQ(rule->style, ClumpStyle::dashed);
  }
}

TEST(NeighbourhoodTest, ACancelledRunEndsSoon) {
  ClumpPage page(620, 260);
  page.image = paragraph();
  cancel_run();
  EXPECT_FALSE(classify(page, true));
  // Cancelling is state outside the page, so it is cleared before the checks; otherwise later
  // tests would start cancelled.
  clear_cancel();
  for (const CHAR_GROUP* clump : page.clumps) EXPECT_EQ(clump->align_score, 0);
}

TEST(NeighbourhoodTest, CellsDecideForTheirUndecidedGroups) {
  for (const int vertical : {1, 3}) {
    POLY_REGN table;
    POLY_REGN* cell = new POLY_REGN;
    cell->region_type = CELL_REGN;
    POLY_REGN* text = new POLY_REGN;
    text->region_type = TEXT_REGN;
    table.add_child(cell);
    cell->add_child(text);
    for (int i = 0; i < 6; ++i) {
      CHAR_GROUP* clump = group_init();
      text->groups.append_at_end(clump);
      clump->flags.set(GroupFlag::vertical_text, i < vertical);
      // Only the sixth group is undecided. The other five split 1 to 4 or 3 to 2, and it must
      // follow the majority. It starts without the vertical flag, so the second split has to
      // change it.
      clump->flags.set(GroupFlag::undecided, i > 4);
    }
    settle_unvoted_clumps(table);
    EXPECT_EQ(text->groups.back()->flags.has(GroupFlag::vertical_text), vertical == 3);
    group_list_clear(text->groups);
  }
}

}  // namespace
}  // namespace tevk
