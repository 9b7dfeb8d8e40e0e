/*
 * Checks that work spread over threads is complete when the call returns, also when no thread can
 * be started or one piece of work throws. Counters filled by the work show how often it ran.
 * Single tasks hand their result or exception over through get().
 */
#include "host/base/task.h"

#include <gtest/gtest.h>
#include <pthread.h>

#include <atomic>
#include <numeric>
#include <stdexcept>
#include <vector>

namespace tevk {
namespace {

TEST(TaskTest, ParallelWorkIsDoneOnceEachWhenTheCallReturns) {
  for (const auto run : {run_parallel, run_on_free_processors}) {
    for (const int count : {0, 1, 1000}) {
      std::vector<int> done(count);
      // The counters need no lock, since each index has its own element.
      run(count, [&](int i) { ++done[i]; });
      EXPECT_EQ(std::accumulate(done.begin(), done.end(), 0), count);
      // The sum alone would miss one index done twice and another left out.
      EXPECT_EQ(std::count(done.begin(), done.end(), 1), count);
    }
  }
}

TEST(TaskTest, IsDoneHereWhereNoMoreThreadsCanStart) {
  pthread_attr_t usual, too_large;
  pthread_getattr_default_np(&usual);
  pthread_attr_init(&too_large);
  // A stack of 2^50 bytes can't be had, so new threads fail to start. The default holds for the
  // whole process and is put back right after the call.
  pthread_attr_setstacksize(&too_large, std::size_t{1} << 50);
  pthread_setattr_default_np(&too_large);
  std::atomic<int> done = 0;
  EXPECT_NO_THROW(run_parallel(100, [&](int) { ++done; }));
  pthread_setattr_default_np(&usual);
  EXPECT_EQ(done, 100);
}

TEST(TaskTest, ExceptionsComeBackToTheCaller) {
  std::atomic<int> done = 0;
  EXPECT_THROW(run_parallel(100,
                            [&](int i) {
                              if (i == 50) throw std::runtime_error("one fails");
                              ++done;
                            }),
               std::runtime_error);
  // One failure doesn't stop the other 99 pieces.
  EXPECT_EQ(done, 99);

  auto task = fork_task([]() -> int { throw std::runtime_error("failed"); });
  EXPECT_THROW(task.get(), std::runtime_error);
  EXPECT_EQ(fork_task([] { return 5; }).get(), 5);
}

}  // namespace
}  // namespace tevk
