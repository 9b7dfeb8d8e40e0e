/*
 * Scores groups of ink by how well they line up with their neighbours, which tells letters from
 * stray marks. Tests draw boxes or real text on a page, let the page find its groups, and pass
 * these through a grid that does the scoring. The grid takes the groups out of the page's list, so
 * it has to be drained before they can be looked up again. Positions are exact, because a few
 * pixels decide whether a neighbour counts for or against a group.
 */
#include "engine/decomp/alignment/alignment_scores.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/groups/group_page.h"

namespace tevk {
namespace {

/// Scores the groups of a page, each with its own box as its text line, and returns them to the list.
void score(ClumpPage& page) {
  page.find_clumps();
  CLUMP_BUCKETS grid(page.box(), 300);
  grid.refill(page.clumps);
  for (CHAR_GROUP* clump : grid.clumps()) {
    // The pass needs a text line for each group; its own box stands in for one.
    clump->band_top = clump->box.top;
    clump->band_bottom = clump->box.bottom;
  }
  clump_alignment_pass(grid);
  grid.drain(page.clumps);
}

TEST(AlignmentScoreTest, CountsNeighboursThatLineUp) {
  ClumpPage page(600, 200);
  for (int i = 0; i < 4; ++i) page.ink(100 + 18 * i, 100, 12, 20);
  page.ink(400, 100, 12, 20);
  page.ink(500, 100, 12, 20);
  page.ink(518, 94, 12, 26);
  score(page);
  // Each neighbour in line is worth 3. The first letter has three on one side, 9 points, which are
  // doubled for the empty side; the second has one on the left and two on the right, 3 + 6.
  EXPECT_EQ(page.clump(100, 100).nbr_score, 2 * 9) << "the end of a row counts twice";
  EXPECT_EQ(page.clump(118, 100).nbr_score, 3 + 6);
  EXPECT_EQ(page.clump(100, 100).align_score, 2 * 9) << "a clear score needs no vote";
  EXPECT_EQ(page.clump(100, 100).band_mark, 20 / 4);
  // The neighbour shares the bottom but starts 6 pixels higher, so it earns 2 instead of 3.
  EXPECT_EQ(page.clump(500, 100).nbr_score, 2 * 2);
  EXPECT_EQ(page.clump(500, 100).align_score, 1);
  const CHAR_GROUP& alone = page.clump(400, 100);
  EXPECT_EQ(alone.nbr_score, 0);
  EXPECT_EQ(alone.align_score, 0);
  EXPECT_EQ(alone.band_mark, 0);
  EXPECT_FALSE(alone.flags.any());
}

TEST(AlignmentScoreTest, NeighboursThatDoNotLineUpCountAgainst) {
  ClumpPage page(300, 300);
  page.ink(80, 110, 12, 20);
  page.ink(100, 100, 12, 20);
  page.ink(120, 90, 12, 20);
  score(page);
  // Both neighbours are shifted by 10 pixels, half the height, and cost 3 on each side.
  EXPECT_EQ(page.clump(100, 100).nbr_score, -3 - 3);
  EXPECT_EQ(page.clump(80, 110).nbr_score, 0) << "the end of a row isn't blamed for the other side";
}

TEST(AlignmentScoreTest, WhatLiesJustBesideTheBandCountsOnlyWithoutText) {
  for (const bool has_text : {false, true}) {
    ClumpPage page(400, 200);
    page.ink(100, 100, 20, 20);
    for (const int x : {74, 90, 126, 142}) page.ink(x, 108, 4, 4);  // floating in the band
    // These end at 98, two pixels above the band. The full-size boxes added in the second round
    // line up exactly and decide the score on their side, whatever small marks lie between.
    for (const int x : {82, 134}) page.ink(x, 96, 4, 2);
    if (has_text) {
      for (const int x : {60, 150}) page.ink(x, 100, 12, 20);
    }
    score(page);
    EXPECT_EQ(page.clump(100, 100).nbr_score, has_text ? 3 + 3 : -5 - 5);
  }
}

TEST(AlignmentScoreTest, MarksLikeNeighboursAboveAndBelow) {
  ClumpPage page(300, 300);
  page.ink(100, 140, 12, 20);
  // The gap to this one is 140 - 128 = 12 pixels, too near for the far flag; the one below starts
  // 26 pixels under the group and gets both flags.
  page.ink(100, 112, 12, 16);
  page.ink(100, 186, 12, 20);
  score(page);
  const Flags<GroupFlag> flags = page.clump(100, 140).flags;
  EXPECT_TRUE(flags.has(GroupFlag::like_above));
  EXPECT_FALSE(flags.has(GroupFlag::like_far_above));
  EXPECT_TRUE(flags.has(GroupFlag::like_below));
  EXPECT_TRUE(flags.has(GroupFlag::like_far_below));
}

TEST(AlignmentScoreTest, ATallNeighbourHidesTheLikesOnItsSide) {
  for (const int tall_left : {80, 120}) {  // seen before and after the like one
    ClumpPage page(300, 300);
    page.ink(100, 140, 12, 20);
    page.ink(100, 110, 12, 20);
    // It stands beside the column of the other two but reaches from 90 to 126, past the top of the
    // like one at 110.
    page.ink(tall_left, 90, 12, 36);
    score(page);
    EXPECT_FALSE(page.clump(100, 140).flags.has(GroupFlag::like_above)) << tall_left;
  }
}

TEST(AlignmentScoreTest, TellsTextFromWhatLiesAboutOnAPage) {
  ClumpPage page(900, 400);
  const Face face = serif(30);
  face.draw(page.image, 20, 60, U"Plain text, set in two lines; it has");
  face.draw(page.image, 20, 105, U"dots, commas - and capitals. Yes!");
  page.ink(300, 250, 3, 70);
  page.ink(330, 240, 90, 14);
  page.ink(350, 290, 25, 25);
  page.ink(365, 330, 9, 9);
  page.find_clumps();
  CLUMP_BUCKETS grid(page.box(), 300);
  score_clumps(grid, page.clumps, 0);
  // Scoring moved the groups into the grid, so the list is filled again before it is walked.
  EXPECT_TRUE(page.clumps.empty());
  grid.drain(page.clumps);
  int letters = 0, sure_letters = 0;
  for (const CHAR_GROUP* clump : page.clumps) {
    // The text lies above row 200 and the loose shapes below it, so the position tells which
    // result to expect.
    if (clump->box.top > 200) {
      EXPECT_LT(clump->align_score, 2) << clump->box.left;
    } else {
      ++letters;
      sure_letters += clump->align_score >= 2;
    }
  }
  // One letter in ten may miss the score of 2, but no loose shape may reach it.
  EXPECT_GE(sure_letters, letters * 9 / 10);
}

}  // namespace
}  // namespace tevk
