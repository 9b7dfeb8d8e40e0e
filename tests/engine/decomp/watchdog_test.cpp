/*
 * Checks that a watchdog cancels a run which outlasts its limit, and that one destroyed before
 * then leaves the run alone.
 */
#include "engine/decomp/watchdog.h"

#include <gtest/gtest.h>

#include "engine/run/run_state.h"

namespace tevk {
namespace {

using namespace std::chrono_literals;

TEST(WatchdogTest, EndsOnlyTheRunItWatches) {
  clear_cancel();
  { const std::jthread watchdog = cancel_after(10min); }
  EXPECT_FALSE(run_is_cancelled());

  const std::jthread watchdog = cancel_after(1ms);
  // Ends as soon as the flag is set, after 1000 sleeps at the latest.
  for (int i = 0; i < 1000 && !run_is_cancelled(); ++i) std::this_thread::sleep_for(1ms);
  EXPECT_TRUE(run_is_cancelled());
  clear_cancel();
}

}  // namespace
}  // namespace tevk
