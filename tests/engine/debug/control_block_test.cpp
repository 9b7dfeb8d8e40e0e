/*
 * Shows that a lock shared by two processes can still be taken after its holder has died, and that
 * the block keeps what was written.
 */
#include "engine/debug/control_block.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <mutex>

namespace tevk {
namespace {

TEST(SharedControl, OutlivesAProgramThatDiesWithItsLock) {
  const std::unique_ptr<SharedControl> control = SharedControl::create();
  ASSERT_TRUE(control);
  const pid_t child = fork();
  if (child == 0) {
    const std::unique_ptr<SharedControl> mine = SharedControl::open(control->block_file(), control->lock_file());
    mine->lock();
    mine->block().stop_depth = 3;
    // Leaves without running destructors, so the lock stays held.
    _exit(0);
  }
  waitpid(child, nullptr, 0);
  // The second round proves that the inherited lock was released properly.
  for (int i = 0; i < 2; ++i) {
    const std::scoped_lock lock(*control);
    EXPECT_EQ(control->block().stop_depth, 3);
  }
}

}  // namespace
}  // namespace tevk
