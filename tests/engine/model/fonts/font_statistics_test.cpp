/*
 * Checks the running statistics of a font and what is concluded from them: corrected heights,
 * votes on weight, slant, the ranges of letter and word gaps, and the value that best parts two
 * populations. Samples go into blocks or histograms first, and the functions under test then
 * summarise them or fill in estimates where samples are few.
 */
#include "engine/model/fonts/font_statistics.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

// Estimates are counted downwards, so a negative count tells a guessed mean from a measured one.
// The first measured sample discards them and starts again at 1.
StatBlock block_of(std::initializer_list<double> samples, bool estimates = false) {
  StatBlock block;
  for (double sample : samples) stat_block_add(block, sample, estimates);
  return block;
}

TEST(StatBlock, EstimatesGiveWayToTheFirstSample) {
  StatBlock block = block_of({10, 12});
  EXPECT_EQ(block.mean, 11);
  EXPECT_EQ(block.count, 2);
  EXPECT_NEAR(block.spread, 1.414, 0.001);
  stat_block_add(block, 99, true);
  EXPECT_EQ(block.mean, 11);

  block = block_of({10, 14}, true);
  EXPECT_EQ(block.mean, 12);
  EXPECT_EQ(block.count, -2);
  stat_block_add(block, 20);
  EXPECT_EQ(block.mean, 20);
  EXPECT_EQ(block.count, 1);
  EXPECT_EQ(block.spread, 0);
}

TEST(StatBlock, MergesMeasuredSamplesOnly) {
  const StatBlock estimated = block_of({10, 14}, true);
  const StatBlock measured = block_of({20, 22, 24});
  StatBlock block = measured;
  stat_block_merge(block, estimated);
  EXPECT_EQ(block.mean, 22);
  block = estimated;
  stat_block_merge(block, measured);
  EXPECT_EQ(block.count, 3);
  stat_block_merge(block, block_of({10}));
  const StatBlock all = block_of({20, 22, 24, 10});
  EXPECT_EQ(block.count, 4);
  EXPECT_EQ(block.mean, all.mean);
  EXPECT_FLOAT_EQ(block.spread, all.spread);
}

TEST(FontHeights, CorrectTheHeightThatRestsOnFewerLetters) {
  FONT_RECORD font;
  StatBlock& x = font.heights[kXHeight];
  StatBlock& capitals = font.heights[kCapHeight];
  x = block_of({20, 20, 20});
  capitals = block_of({20.5, 20.5});
  // Capitals of 20.5 are too low for an x-height of 20, and the height with fewer samples gives
  // way: 20 * 1.4 = 28, marked as an estimate. Below it is the x-height that becomes 21 / 1.4 =
  // 15.
  font_fix_height_ratio(font);
  EXPECT_FLOAT_EQ(capitals.mean, 28);
  EXPECT_EQ(capitals.count, -1);

  x = block_of({20});
  capitals = block_of({21, 21, 21, 21});
  font_fix_height_ratio(font);
  EXPECT_FLOAT_EQ(x.mean, 15);
  EXPECT_TRUE(font_get_sizes(font).x_height_estimated);
  EXPECT_FALSE(font_get_sizes(font).cap_height_estimated);

  // A measured x-height of 22 can't go with measured capitals of 21, whichever font is named
  // first. As a mere estimate it rules nothing out.
  FONT_RECORD larger;
  larger.heights[kXHeight] = block_of({22});
  EXPECT_FALSE(font_heights_compatible(font, larger));
  EXPECT_FALSE(font_heights_compatible(larger, font));
  larger.heights[kXHeight] = block_of({22}, true);
  EXPECT_TRUE(font_heights_compatible(font, larger));
}

TEST(FontWeight, IsVotedByStrokesAndInk) {
  // The second and fourth case share the ratio 0.09 and the fill 0.6 but are decided as 0 and 1,
  // so the stroke width itself counts too.
  struct {
    double stroke, x_height, fill;
    int voted, decided;
  } cases[] = {
      {1.6667, 13.889, 0.7, 5, 5},  // 12 % of the x-height
      {1.6667, 18.519, 0.6, 0, 0},  // 9 %; fill and ratio disagree on the middle
      {1.6667, 18.519, 0.5, 0, -1}, {2.0, 22.222, 0.6, 0, 1}, {1.0, 20.0, 0.3, -5, -5},
  };
  for (const auto& c : cases) {
    FONT_RECORD font;
    font.stroke_width = block_of({c.stroke});
    font.heights[kXHeight] = block_of({c.x_height});
    font.filledness = block_of({c.fill});
    font_vote_weight(font);
    EXPECT_EQ(font.rel_boldness, 0) << "a merged font has no vote";
    font_alloc_class_stats(font, 1, 0);
    font_vote_weight(font);
    EXPECT_EQ(font.rel_boldness, c.voted) << c.stroke << " " << c.fill;
    font_decide_bold(font);
    EXPECT_EQ(font.rel_boldness, c.decided) << c.stroke << " " << c.fill;
  }
}

TEST(FontSlant, CountsForItalicFonts) {
  FONT_RECORD font;
  font.slant = block_of({4, 5});
  EXPECT_EQ(font_bold_correction(font), I2COORD(0, -1));
  font.italic_balance = 1;
  EXPECT_EQ(font_bold_correction(font), I2COORD(1, -5));
}

/// A font of size 10 whose letters are at most 20 wide and 12 apart.
struct MeasuredFont : FONT_RECORD {
  MeasuredFont() {
    reference_size = 10;
    largest_letter_width = 20;
    largest_letter_gap = 12;
    font_set_hist_ranges(*this);
  }
  void add_letter_gaps(std::initializer_list<int> gaps) {
    for (int gap : gaps) letter_gaps.add(gap);
  }
};

TEST(FontGaps, LeaveOutFarLetterGaps) {
  MeasuredFont font;
  EXPECT_EQ(font_hist_stats(font).mean, 4);
  EXPECT_EQ(font_hist_stats(font).spread, 0.5);
  font.add_letter_gaps({2, 6});
  EXPECT_EQ(font_hist_stats(font).mean, 4);
  EXPECT_EQ(font_hist_stats(font).spread, 2);
  // The histogram keeps the former gaps and now holds 2, 6, 2, 2, 2 and 30. Without the 30 the
  // mean is 14 / 5 = 2.8.
  font.add_letter_gaps({2, 2, 2, 30});
  const SampleSummary summary = font_hist_stats(font);  // the mean lies far above the median
  EXPECT_EQ(summary.count, 5);
  EXPECT_FLOAT_EQ(summary.mean, 2.8f);
}

TEST(FontGaps, TellWhatAWordGapIs) {
  MeasuredFont font;
  font.add_letter_gaps({2, 2, 2, 2});
  for (int distance : {15, 16, 16, 17, 30}) font.digit_distances.add(distance);
  // This must run before word gaps are added, as it sets their range from the letter gaps. The
  // digit distance of 30 is left out as too far: 64 / 4 = 16.
  font_summarise_hist0(font);
  EXPECT_EQ(font.digit_distance.mean, 16);
  EXPECT_EQ(font.digit_distance.count, 4);
  EXPECT_EQ(font.word_gap_low, 5);      // 2 + 0.5 + a quarter of the size
  EXPECT_EQ(font.word_gap_high, 15.5);  // 2 + 2 * 0.5 + 1.25 sizes
  EXPECT_EQ(font.word_gaps.lowest(), 5);
  EXPECT_EQ(font.word_gaps.highest(), 16);
  EXPECT_EQ(font.wide_digit_distances.highest(), 32);

  font_summarise_hist1(font);
  EXPECT_EQ(font.word_gap.mean, 12);  // a letter gap and the size
  EXPECT_EQ(font.word_gap.count, 0);
  // The 16 lies above the limit of 15.5 and is left out: 33 / 4 = 8.25. The others spread by about
  // 0.43 only, so the expected 1 is a lower bound.
  for (int gap : {8, 8, 8, 9, 16}) font.word_gaps.add(gap);
  font_summarise_hist1(font);
  EXPECT_EQ(font.word_gap.count, 4);
  EXPECT_EQ(font.word_gap.mean, 8.25);
  EXPECT_EQ(font.word_gap.spread, 1);
}

TEST(FontGaps, AreBorrowedFromARelatedFont) {
  FONT_TABLE table;
  DLIST<FONT_RECORD> fonts;
  for (float x_height : {10.0f, 20.0f}) {
    auto* font = new FONT_RECORD;
    font->heights[kXHeight] = block_of({x_height});
    fonts.append_at_end(font);
  }
  fonttab_build(table, fonts, {});
  // Font 1 has no gaps of its own and borrows these, scaled by the x-heights, 10 / 20: 16 becomes
  // 8 and 4 becomes 2. The count isn't scaled. There is no font 3, so nothing is borrowed for it.
  table.fonts[2]->word_gap = {.mean = 16, .spread = 2, .count = 30};
  table.fonts[2]->letter_gap = {.mean = 4, .spread = 1, .count = 50};
  EXPECT_EQ(fonttab_hist1_estimate(table, 2).mean, 16);
  EXPECT_EQ(fonttab_hist1_estimate(table, 1).mean, 8);
  EXPECT_EQ(fonttab_hist1_estimate(table, 1).spread, 1);
  EXPECT_EQ(fonttab_hist0_estimate(table, 1).mean, 2);
  EXPECT_EQ(fonttab_hist0_estimate(table, 1).count, 50);
  EXPECT_EQ(fonttab_hist0_estimate(table, 3).count, 0);
}

TEST(BestSplit, LiesBetweenTwoPopulations) {
  FONT_RECORD font;
  EXPECT_EQ(split_find_best(font.split_samples), nullptr);
  // The score is the distance between the means of both sides, 11 for 10 to 12 less 2 for 1 to 3.
  // The value found is the highest of the lower side.
  for (float value : {11, 2, 12, 1, 10, 3}) font_add_split_sample(font, value);
  const SPLIT_SAMPLE* best = split_find_best(font.split_samples);
  EXPECT_EQ(best->value, 3);
  EXPECT_EQ(best->upper.mean(), 11);
  EXPECT_EQ(best->score, 9);

  delete_split_list(font.split_samples);
  for (float value : {7, 5}) font_add_split_sample(font, value);
  EXPECT_EQ(split_find_best(font.split_samples)->value, 7);
}

}  // namespace
}  // namespace tevk
