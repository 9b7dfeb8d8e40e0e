/*
 * Checks the statistics classes with samples small enough to work out by hand: a histogram over a
 * fixed range of integers, a running mean and deviation, a line fit and a mean that withstands
 * strays. Values are added one by one and the results are asked for afterwards. Several tests also
 * take values back or ask an empty sample, which must give 0.
 */
#include "host/base/statistics.h"

#include <gtest/gtest.h>

#include <initializer_list>
#include <vector>

#include "host/base/histogram.h"

namespace tevk {
namespace {

HISTOGRAM histogram_of(std::initializer_list<int> values) {
  HISTOGRAM histogram(-50, 100);
  for (int value : values) histogram.add(value);
  return histogram;
}

TEST(HistogramTest, CountsOnlyValuesOfTheRange) {
  HISTOGRAM histogram(10, 20);
  // Both ends belong to the range, so 10, 10 and 20 count while 9 and 21 are dropped.
  for (int value : {9, 10, 10, 20, 21}) histogram.add(value);
  EXPECT_EQ(histogram.total_count(), 3);
  EXPECT_EQ(histogram.count(10), 2);
  EXPECT_EQ(histogram.count(9), 0);
  // A negative count takes values back; only the 20 is left, hence the mean below.
  histogram.add(10, -2);
  EXPECT_EQ(histogram.total_count(), 1);
  EXPECT_EQ(histogram.mean(), 20);
  // A new range starts with no counts.
  histogram.set_min_max(0, 5);
  EXPECT_EQ(histogram.total_count(), 0);
}

TEST(HistogramTest, RanksBetweenTwoItemsLieBetweenTheirValues) {
  // Ranks start at 0. Rank 2.5 lies halfway between 0 and 30, which gives 15, and ranks beyond the
  // last stay at 50. A fractile is a share of the last rank: 0.75 * 4 = 3, the value 30.
  const HISTOGRAM histogram = histogram_of({-10, 0, 0, 30, 50});
  EXPECT_EQ(histogram.nth_item(0), -10);
  EXPECT_EQ(histogram.nth_item(2), 0);
  EXPECT_EQ(histogram.nth_item(2.5), 15);
  EXPECT_EQ(histogram.nth_item(4), 50);
  EXPECT_EQ(histogram.nth_item(9), 50);
  EXPECT_EQ(histogram.median(), 0);
  EXPECT_EQ(histogram.fractile(0.75), 30);
  EXPECT_EQ(histogram_of({10, 13}).median(), 11.5);
}

TEST(HistogramTest, ModesAreThePeaksFromLowToHigh) {
  // A peak needs lower neighbours. In the flat top, 11 and 12 hold two each and are reported once,
  // as 11; in the flat step, 10 and 11 hold one each but 12 holds more, so they are no peak. In
  // the last row 28 is the fullest single bin, but 20 and 21 together hold four against its three,
  // so mode and modian differ.
  const struct {
    const char* what;
    std::initializer_list<int> values;
    int mode, modian;
    std::vector<int> modes;
  } cases[] = {
      {"none", {}, 0, 0, {}},
      {"two single peaks", {10, 20, 20, 30}, 20, 20, {10, 20, 30}},
      {"the lower of equal ones first", {5, 9}, 5, 5, {5, 9}},
      {"a slope has one peak", {10, 11, 11, 12, 12, 12, 13}, 12, 12, {12}},
      {"a flat top counts once, by its first bin", {10, 11, 11, 12, 12, 13}, 11, 11, {11}},
      {"a flat step on a slope is none", {10, 11, 12, 12}, 12, 11, {12}},
      {"the ends of the range", {-50, 100}, -50, -50, {-50, 100}},
      {"a peak spread over two bins is the main one", {20, 20, 21, 21, 28, 28, 28}, 28, 20, {20, 28}},
  };
  for (const auto& c : cases) {
    const HISTOGRAM histogram = histogram_of(c.values);
    EXPECT_EQ(histogram.mode(), c.mode) << c.what;
    EXPECT_EQ(histogram.modian(), c.modian) << c.what;
    std::vector<int> modes;
    // kNoMode both starts the walk and ends it; each peak found is handed back in to get the next
    // higher one.
    for (int m = histogram.next_mode(HISTOGRAM::kNoMode); m != HISTOGRAM::kNoMode; m = histogram.next_mode(m)) {
      modes.push_back(m);
    }
    EXPECT_EQ(modes, c.modes) << c.what;
  }
}

TEST(HistogramTest, MeasuresPartsOfTheRange) {
  // From 0 to 10 lie eight values with the sum 40, so the mean is 5. Their squared deviations add
  // up to 32, and 32 / 8 = 4 gives the deviation 2; the 60 is outside.
  const HISTOGRAM histogram = histogram_of({2, 4, 4, 4, 5, 5, 7, 9, 60});
  EXPECT_EQ(histogram.range_count(0, 10), 8);
  EXPECT_EQ(histogram.range_mean(0, 10), 5);
  EXPECT_EQ(histogram.range_sd(0, 10), 2);
  EXPECT_EQ(histogram.range_count(3.5, 6.9), 5);
  EXPECT_EQ(histogram.range_count(20, 10), 0);
  EXPECT_EQ(histogram.range_mean(-1000, 1), 0);
}

TEST(Stat1dTest, WeightsCountAsRepeatedValues) {
  STAT_1D sample;
  EXPECT_EQ(sample.mean(), 0);
  sample.add(10);
  EXPECT_EQ(sample.sd(), 0);
  // The sample is now 10, 13, 13 with the mean 12. The squared deviations 4 + 1 + 1 are divided by
  // one less than the count, 6 / 2 = 3, unlike in the histogram.
  sample.add(13, 2);
  EXPECT_EQ(sample.count(), 3);
  EXPECT_DOUBLE_EQ(sample.mean(), 12);
  EXPECT_DOUBLE_EQ(sample.sd() * sample.sd(), 3);
}

TEST(LinlsqTest, FitsALineAndTakesPointsBackExactly) {
  LINLSQ fit;
  for (int x : {0, 10, 20}) fit.add(x, 2 * x + 5);
  EXPECT_EQ(fit.m(), 2);
  EXPECT_EQ(fit.c(2), 5);
  EXPECT_EQ(fit.rms(2, 5), 0);
  // Each point lies 3 below this line, so the root of the mean square is 3 as well.
  EXPECT_EQ(fit.rms(2, 8), 3);
  // A far-off point makes the sums large; taking it back must leave no trace, as the slope is
  // compared exactly.
  fit.add(17, 30000);
  fit.remove(17, 30000);
  EXPECT_EQ(fit.count(), 3);
  EXPECT_EQ(fit.m(), 2);
}

TEST(LinlsqTest, PointsAboveEachOtherHaveNoSlope) {
  LINLSQ fit;
  EXPECT_FALSE(fit.has_slope());
  // 1000.1 has no exact binary form, so the spread of x may come out as a tiny rest and not as 0.
  // It still must not pass for a slope; the line is then level at the mean of y, 20.
  fit.add(1000.1, 10);
  fit.add(1000.1, 20);
  fit.add(1000.1, 30);
  EXPECT_FALSE(fit.has_slope());
  EXPECT_EQ(fit.m(), 0);
  EXPECT_EQ(fit.c(0), 20);
}

TEST(CMeanTest, StrayValuesDontMoveIt) {
  // The strays have no share in the result: in the last row 10 to 15 average 12.5, where a plain
  // mean of the eight values would be about 59. Of 900, 10 and 11 the middle one, 11, is left.
  const struct {
    std::vector<double> values;
    int percent, at_least;
    double mean;
  } cases[] = {
      {{}, 25, 1, 0},
      {{7}, 25, 1, 7},
      {{10, 20}, 10, 2, 15},
      {{900, 10, 11}, 10, 2, 11},
      {{-500, 10, 11, 12, 13, 14, 15, 900}, 25, 1, 12.5},
  };
  for (const auto& c : cases) {
    CMean mean;
    for (double value : c.values) mean.Add(value);
    EXPECT_EQ(mean.Get(c.percent, c.at_least), c.mean);
  }
}

}  // namespace
}  // namespace tevk
