/*
 * Checks two ways to find the middle of a histogram, by the counts on either side and by the mean
 * index.
 */
#include "engine/fcon/groups/count_centre.h"

#include <gtest/gtest.h>

#include <vector>

namespace tevk {
namespace {

TEST(CountCentre, BalancesTheCountsOnBothSides) {
  constexpr auto balance = [](std::vector<int> counts) { return hist_balance_index(counts); };
  EXPECT_EQ(balance({1, 0, 0, 1}), 3);
  EXPECT_EQ(balance({5, 0, 0}), 0);
  EXPECT_EQ(balance({0, 0, 5}), 2);
  EXPECT_EQ(balance({0, 1, 9, 8, 1}), 2);
}

TEST(CountCentre, RoundsTheMean) {
  // (1 + 2) / 2 is 1.5, which becomes 2.
  EXPECT_EQ(hist_mean_index(std::vector{0, 1, 1, 0}), 2);
  EXPECT_EQ(hist_mean_index(std::vector{0, 0}), 0);
}

}  // namespace
}  // namespace tevk
