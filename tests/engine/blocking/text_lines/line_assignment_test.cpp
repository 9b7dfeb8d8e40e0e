/*
 * Sorts blocks into text lines and compares the lengths, order and slope of the lines and what is
 * left over. Many tests describe rows with BlockRow, add odd marks and call assign, which puts the
 * region into a list for assign_lines; marks that belong to no line are then expected in
 * loose_groups. Tests that add finished lines go straight to sort_and_merge_lines or
 * compare_lines_vertical. One test draws real type and traces it, so that dots, accents and quotes
 * have their true shapes.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/blocking/text_lines/line_assign.h"
#include "tests/engine/blocking/block_rows.h"
#include "tests/engine/decomp/traced_page.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

// Returns the slope of the lines. Without known_slope it is found from the blocks; a given one is
// expected back unchanged.
double assign(POLY_REGN& region, std::optional<double> known_slope = {}) {
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&region);
  return assign_lines(regions, 300, known_slope);
}

std::vector<std::size_t> line_lengths(const POLY_REGN& region) {
  std::vector<std::size_t> lengths;
  for (const TEXT_LINE* line : region.text_lines) lengths.push_back(bk_line_of(*line)->members.size());
  return lengths;
}
using Lengths = std::vector<std::size_t>;

TEST(LineAssignmentTest, PutsRowsIntoLinesFromTopToBottom) {
  BlockRegion region({{.bottom = 220}, {.bottom = 100}, {.bottom = 160}});
  EXPECT_EQ(assign(region), 0);
  EXPECT_EQ(line_lengths(region), Lengths({20, 20, 20}));
  // The rows were given with bottoms 220, 100 and 160, so baselines of 100, 160 and 220 show that
  // lines are sorted by height and not by arrival.
  for (int i = 0; i < 3; ++i) {
    EXPECT_NEAR(region.bk_line(i).baseline, 100 + 60 * i, 0.01);
    EXPECT_TRUE(std::ranges::is_sorted(lefts_of(region.bk_line(i).members)));
  }
  // No block may be left behind: what was in groups has moved into the lines.
  EXPECT_TRUE(region.groups.empty() && region.loose_groups.empty());
  EXPECT_EQ(blocking_of(region).line_spacing, 60);
  EXPECT_EQ(blocking_of(region).size_hint, 30);
}

TEST(LineAssignmentTest, FollowsSlopesThatLeadToTheHeightOfOtherLines) {
  for (const double slope : {-0.06, 0.06}) {
    BlockRegion region;
    for (int row = 0; row < 6; ++row) {
      // Rows lie 60 apart, so at a slope of 0.06 a block 1000 pixels along has shifted by a whole
      // row. Grouping by height alone would mix the lines.
      const BlockRow blocks{.bottom = 300 + 60 * row, .count = 60, .slope = slope};
      for (int i = 0; i < blocks.count; ++i) region.add(blocks.box(i));
    }
    EXPECT_NEAR(assign(region), slope, 0.002);
    EXPECT_EQ(line_lengths(region), Lengths(6, 60)) << slope;
  }
}

TEST(LineAssignmentTest, SmallMarksAndLargeInitialsGoToTheTextAroundThem) {
  BlockRegion region({{.left = 160, .bottom = 100, .count = 18}, {.left = 160, .bottom = 160, .count = 18}});
  const BlockRow rest{.bottom = 220};
  for (int i = 0; i < 20; ++i) region.add(rest.box(i));
  region.add({100, 70, 150, 160});   // an initial over two lines
  region.add({705, 96, 710, 106});   // a comma
  region.add({194, 116, 200, 122});  // a dot above a letter of the second line
  assign(region);
  // 18 letters, the initial and the comma make 20; 18 letters and the dot make 19. The initial
  // reaches over both lines but counts for the first.
  EXPECT_EQ(line_lengths(region), Lengths({20, 19, 20}));
  EXPECT_TRUE(region.loose_groups.empty());
}

TEST(LineAssignmentTest, PartsOfOneRowJoinAndFarOnesStayApart) {
  BlockRegion near({{.count = 8}, {.left = 400, .count = 8}, {.bottom = 160, .count = 18}});
  assign(near);
  EXPECT_EQ(line_lengths(near), Lengths({16, 18}));
  // The right parts are given before the left ones and have 8 blocks against 9, so the lengths
  // show both that the parts stay separate and that the left one comes first.
  BlockRegion far(
      {{.left = 800, .count = 8}, {.count = 9}, {.left = 800, .bottom = 160, .count = 8}, {.bottom = 160, .count = 9}});
  assign(far);
  EXPECT_EQ(line_lengths(far), Lengths({9, 8, 9, 8}));
}

TEST(LineAssignmentTest, LowLinesOfMarksAreNoLines) {
  const BlockRow text{.count = 30};
  const BlockRow marks{.left = 115, .bottom = 128, .count = 9, .width = 30, .height = 13, .pitch = 90};
  for (const char16_t reading : {u'-', u'a', kEmptyCode}) {
    BlockRegion region({text, {.bottom = 180, .count = 30}});
    for (int i = 0; i < marks.count; ++i) {
      CHAR_GROUP* mark = region.add(marks.box(i));
      if (reading != kEmptyCode) read_as(reading, mark);
    }
    assign(region);
    // The nine marks are 13 high and lie between the two rows. Read as dashes they end up loose;
    // read as 'a', or not read at all, they make a third line.
    EXPECT_EQ(region.text_lines.size(), reading == u'-' ? 2u : 3u);
    EXPECT_EQ(region.loose_groups.size(), reading == u'-' ? 9u : 0u);
  }
}

TEST(LineAssignmentTest, AnUnderscoreBelongsToItsWord) {
  struct Case {
    I2BOX mark;
    std::size_t members;
  };
  // At y = 106 the dash from 280 to 300 stands free before the word at 310 and joins the line: 6 +
  // 13 + 1 = 20 members. Under a letter, or 7 pixels lower, it stays out.
  const Case cases[] = {
      {{280, 106, 300, 109}, 20},  // in the gap between two words
      {{250, 106, 270, 109}, 19},  // below a letter
      {{280, 113, 300, 116}, 19},  // too low
  };
  for (const auto& [mark, members] : cases) {
    BlockRegion region({{.count = 6}, {.left = 310, .count = 13}, {.bottom = 200}});
    CHAR_GROUP* dash = read_as(u'-', region.add(mark));
    dash->band_bottom += 10;  // as high as the row that it makes with others
    assign(region);
    EXPECT_EQ(line_lengths(region), Lengths({members, 20})) << mark.left << ' ' << mark.top;
  }
}

TEST(LineAssignmentTest, ASpeckBetweenLinesIsNoLine) {
  BlockRegion region({{}, {.bottom = 200}});
  CHAR_GROUP* speck = region.add({221, 128, 229, 132});
  speck->band_top = speck->band_bottom = 130;  // nothing stands beside it
  assign(region);
  EXPECT_EQ(line_lengths(region), Lengths({20, 20}));
  EXPECT_EQ(region.loose_groups.front(), speck);
}

TEST(LineAssignmentTest, NothingGivesNothing) {
  BlockRegion region;
  region.box = {0, 0, 100, 100};
  // With no blocks to measure, the slope and mean_line_rms are both 0 and no line is made.
  EXPECT_EQ(assign(region), 0);
  EXPECT_TRUE(region.text_lines.empty());
  EXPECT_EQ(blocking_of(region).mean_line_rms, 0);
  const BlockRow sloping{.slope = 0.01};
  BlockRegion row({sloping});
  EXPECT_EQ(assign(row, 0.01), 0.01);
}

TEST(LineAssignmentTest, AShortSlopingLineKeepsToTheRowThatItStandsIn) {
  BlockRegion region;
  region.add_line({.bottom = 100});
  // Carried back to x = 100, a slope of 0.07 changes the height by 0.07 * 900 = 63, more than the
  // 55 between the rows. The line has to be sorted by the height at which it stands, or it could
  // land in another row.
  region.add_line({.left = 1000, .bottom = 155, .count = 3, .slope = 0.07});
  region.add_line({.bottom = 155});
  sort_and_merge_lines(region);
  std::vector<int> lefts;
  for (const TEXT_LINE* line : region.text_lines) lefts.push_back(bk_line_of(*line)->left);
  EXPECT_EQ(lefts, (std::vector{100, 100, 1000}));
}

TEST(LineAssignmentTest, OrdersAnyNumberOfLines) {
  constexpr int kLines = 600;
  BlockRegion region;
  for (int i = 0; i < kLines; ++i) {
    // 7 and 600 share no factor, so i * 7 % 600 gives each place once, in mixed order. For i = 1
    // the place is 7, which means left 600 and bottom 220.
    const int place = i * 7 % kLines;  // two to a row
    region.add_line({.left = 100 + place % 2 * 500, .bottom = 100 + place / 2 * 40, .count = 3});
  }
  sort_and_merge_lines(region);
  int place = 0;
  for (const TEXT_LINE* text_line : region.text_lines) {
    const BK_LINE& line = *bk_line_of(*text_line);
    ASSERT_EQ(std::pair(line.left, line.bottom), std::pair(100 + place % 2 * 500, 100.0 + place / 2 * 40)) << place;
    ++place;
  }
}

/// Type with dots, accents, descenders and quotes, traced as it is.
TEST(LineAssignmentTest, ReadsDrawnTextLineByLine) {
  constexpr std::u32string_view kText[] = {
      U"\"Où est l'été?\" - he asked; jumping fjords",
      U"(big, gray) quickly. Äpfel und Öl, i, j, ij.",
      U"The pilot said: \"It isn't il, it's li!\" Then",
      U"nothing was heard - for a while...",
  };
  constexpr int kTop = 100;
  constexpr int kLeading = 45;
  const Face face(kFontFolder + "dejavu/DejaVuSerif.ttf", 36);
  TracedPage page(1400, 400);
  // The first baseline is 34 below the top of its band of 45, which leaves 11 pixels for
  // descenders.
  int baseline = kTop + 34;
  for (const std::u32string_view line : kText) {
    face.draw(page.image, 100, baseline, line);
    baseline += kLeading;
  }
  BlockRegion region;
  // Each traced outline becomes a block of its own, so the dot of an 'i' or an accent comes apart
  // from its letter and has to find the line by itself.
  for (POLY_BASE* node : page.trace().children) region.add(node->box);
  assign(region);
  // A wrong number of lines ends the test here, since the loop below looks up one line for each
  // row of text.
  ASSERT_EQ(region.text_lines.size(), std::size(kText));
  for (int i = 0; i < static_cast<int>(std::size(kText)); ++i) {
    for (const CHAR_GROUP* member : region.bk_line(i).members) {
      // The division tells the band that a centre lies in: y = 170 gives 70 / 45 = 1, the second
      // line.
      EXPECT_EQ((member->box.centre().y - kTop) / kLeading, i) << "at x " << member->box.left;
    }
  }
  EXPECT_TRUE(region.loose_groups.empty());
}

TEST(LineAssignmentTest, LinesBesideEachOtherGoFromLeftToRight) {
  BlockRegion region;
  region.add_line({.left = 700, .bottom = 100, .count = 3});
  region.add_line({.left = 100, .bottom = 105, .count = 3});
  region.add_line({.left = 50, .bottom = 150, .count = 3});
  // A difference of 5 pixels makes no new row, so the line at 100 goes before the one at 700
  // although it is lower.
  EXPECT_GT(compare_lines_vertical(&region.line(0), &region.line(1)), 0);
  // At 50 pixels the rows differ, and the left edge no longer decides.
  EXPECT_LT(compare_lines_vertical(&region.line(0), &region.line(2)), 0);
}

}  // namespace
}  // namespace tevk
