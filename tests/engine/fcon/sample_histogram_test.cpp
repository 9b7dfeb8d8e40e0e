/*
 * Checks how samples are put into bins, how a quantile is read from them and where two classes are
 * parted. A range of 10 in 11 bins gives each whole number a bin of its own, which keeps the
 * expected values easy to count.
 */
#include "engine/fcon/groups/sample_histogram.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

fcon_histogram histogram_of(std::vector<float> samples, int bins = 11) {
  fcon_histogram histogram(bins);
  EXPECT_TRUE(histogram_add_samples(histogram, samples));
  return histogram;
}

TEST(SampleHistogram, WaitsForAsManySamplesAsItHasBins) {
  fcon_histogram histogram(10);
  EXPECT_FALSE(histogram_add_samples(histogram, std::vector<float>(5, 1.0f)));
  // Refused samples leave no trace in the total.
  EXPECT_EQ(histogram.total, 0);
}

TEST(SampleHistogram, LeavesOutliersToTheEnds) {
  std::vector<float> samples(978, 5.0f);
  samples.insert(samples.end(), 9, -1000.0f);
  samples.insert(samples.end(), 9, 1000.0f);
  samples.insert(samples.end(), {0.0f, 10.0f, 10.0f, 0.0f});
  const fcon_histogram histogram = histogram_of(samples);
  EXPECT_EQ(histogram.low, 0);
  EXPECT_EQ(histogram.high, 10);
  // The 9 outliers at the top count in the last bin together with the two tens: 11 of 1000
  // samples.
  EXPECT_NEAR(histogram.bins[10], 0.011f, 1e-6f);
}

TEST(SampleHistogram, FindsSharesBetweenTheMiddlesOfBins) {
  fcon_histogram histogram(11);
  histogram.high = 10;
  histogram.bins[3] = 1;
  const struct {
    float share;
    float value;
  } cases[] = {{0.5f, 3}, {0.25f, 2.75f}, {0, 2.5001f}, {2, 3.4999f}};
  // Bin 3 reaches from 2.5 to 3.5 and holds everything. Shares of 0 and 2 are held just inside its
  // ends.
  for (const auto& [share, value] : cases) EXPECT_NEAR(histogram_quantile(histogram, share), value, 1e-5) << share;
}

TEST(SampleHistogram, PartsTwoKindsOfStrokes) {
  std::vector<float> samples;
  for (int i = 0; i < 30; ++i) samples.insert(samples.end(), {2, 3, 3, 4, 10, 11, 11, 12});
  const ClassSplit split = histogram_split_two_classes(histogram_of(samples));
  EXPECT_GE(split.cut, 4);
  EXPECT_LT(split.cut, 10);
  EXPECT_GT(split.separation, 2);
  // Equal samples have a range of zero width, and nothing parts them.
  const ClassSplit alike = histogram_split_two_classes(histogram_of(std::vector<float>(20, 7.0f)));
  EXPECT_EQ(alike.cut, 7);
  EXPECT_EQ(alike.separation, 0);
}

}  // namespace
}  // namespace tevk
