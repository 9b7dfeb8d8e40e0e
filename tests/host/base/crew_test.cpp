/*
 * Checks that a crew of helper threads, used again for thousands of short jobs, does each piece
 * once, passes on an exception and remains usable afterwards.
 */
#include "host/base/crew.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <stdexcept>
#include <vector>

namespace tevk {
namespace {

TEST(Crew, DoesEachPieceOfManyShortJobsOnce) {
  constexpr int kHelpers = 3;
  for (const int helpers : {0, kHelpers}) {
    Crew crew(helpers);
    for (int job = 0; job < 5000; ++job) {
      // Sizes from 0 to 8 include jobs with no pieces and jobs with fewer pieces than members.
      std::vector<int> done(job % 9);
      std::vector<std::atomic<int>> at_work(1 + helpers);
      crew.run(1 + helpers, static_cast<int>(done.size()), [&](int index, int member) {
        // A member number may not be in use twice at once, since callers can keep data for each
        // member without locks.
        EXPECT_EQ(at_work.at(member)++, 0);
        ++done[index];
        --at_work[member];
      });
      ASSERT_EQ(std::ranges::count(done, 1), std::ssize(done)) << "job " << job;
    }
  }
}

TEST(Crew, ThrowsWhatFailedAndGoesOnWithTheNextJob) {
  Crew crew(3);
  for (int job = 0; job < 1000; ++job) {
    EXPECT_THROW(crew.run(4, 8,
                          [&](int index, int) {
                            if (index == job % 8) throw std::runtime_error("one fails");
                          }),
                 std::runtime_error);
    std::atomic<int> done = 0;
    crew.run(4, 8, [&](int, int) { ++done; });
    ASSERT_EQ(done, 8);
  }
}

}  // namespace
}  // namespace tevk
