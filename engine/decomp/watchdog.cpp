/*
 * Starts a thread that sleeps for the limit and then cancels the run, unless a stop request wakes
 * it first.
 */
#include "engine/decomp/watchdog.h"

#include <condition_variable>
#include <mutex>

#include "engine/run/run_state.h"

namespace tevk {

std::jthread cancel_after(std::chrono::milliseconds limit) {
  if (limit.count() == 0) return {};
  return std::jthread([limit](std::stop_token stop) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any wake;
    // The predicate is always false, so a spurious wake-up can't end the wait early.
    wake.wait_for(lock, stop, limit, [] { return false; });
    if (!stop.stop_requested()) cancel_run();
  });
}

}  // namespace tevk
