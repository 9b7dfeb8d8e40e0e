/*
 * Turns along a chain are sorted into a histogram, one pattern for each step, with the children
 * included on request.
 */
#include "engine/model/outlines/turn_patterns.h"

#include <gtest/gtest.h>

#include <numeric>

#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

TEST(TurnPatterns, AreCountedAlongLongChains) {
  std::vector<int> counts(kTurnPatterns);
  // A perimeter of 30 is too short. The sum checked below shows that nothing was counted.
  EXPECT_FALSE(turn_histogram(*make_rectangle({0, 0, 7, 8}), counts, true));
  const auto square = make_rectangle({0, 0, 10, 10});
  square->add_child(make_rectangle({1, 1, 9, 9}).release());
  EXPECT_TRUE(turn_histogram(*square, counts, false));
  EXPECT_EQ(std::accumulate(counts.begin(), counts.end(), 0), 40);
  EXPECT_EQ(counts[0], 4 * 2) << "of eight steps straight on";
  EXPECT_TRUE(turn_histogram(*square, counts, true));
  // Counts are added to what is there: 40 from the earlier call, then 40 for the square and 32 for
  // its child.
  EXPECT_EQ(std::accumulate(counts.begin(), counts.end(), 0), 40 + 40 + 32);
}

}  // namespace
}  // namespace tevk
