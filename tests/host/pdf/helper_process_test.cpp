/*
 * Checks HelperProcess, which runs a function in a process of its own and passes back the bytes
 * that it sends. receive returns true when the wanted number of bytes came; otherwise is_late
 * tells running out of time from work that ended or could not start.
 */
#include "host/pdf/helper_process.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <cstdlib>
#include <stdexcept>
#include <thread>
#include <vector>

namespace tevk {
namespace {

using namespace std::chrono_literals;

TEST(HelperProcessTest, ResultsComeInOrderWhateverTheirSize) {
  // With ints of four bytes this is 4 MB, too much to count on in one read, so receive has to
  // gather parts.
  const std::vector<int> much(1'000'000, 7);
  HelperProcess helper([&](const HelperProcess::Send& send) {
    const int first = 3;
    send(&first, sizeof first);
    send(much.data(), much.size() * sizeof(int));
  });
  int first = 0;
  std::vector<int> rest(much.size());
  EXPECT_TRUE(helper.receive(&first, sizeof first, 10s));
  EXPECT_EQ(first, 3);
  EXPECT_TRUE(helper.receive(rest.data(), rest.size() * sizeof(int), 10s));
  EXPECT_EQ(rest, much);
  EXPECT_FALSE(helper.receive(&first, sizeof first, 10s));
  EXPECT_FALSE(helper.is_late());
}

TEST(HelperProcessTest, WorkThatFailsOrNeverEndsHarmsNobody) {
  char result = 0;
  HelperProcess crashing([](const HelperProcess::Send&) { std::_Exit(3); });
  EXPECT_FALSE(crashing.receive(&result, 1, 10s));
  EXPECT_FALSE(crashing.is_late());
  HelperProcess throwing([](const HelperProcess::Send&) { throw std::runtime_error("no"); });
  EXPECT_FALSE(throwing.receive(&result, 1, 10s));
  // This work is still asleep when the test ends, so destroying the helper must not wait for it.
  HelperProcess endless([](const HelperProcess::Send&) { std::this_thread::sleep_for(1h); });
  EXPECT_FALSE(endless.receive(&result, 1, 20ms));
  EXPECT_TRUE(endless.is_late());
}

TEST(HelperProcessTest, NobodyWaitsForAProcessThatCouldNotStart) {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  // The hard limit stays as it was, because an unprivileged process could not raise it again
  // afterwards.
  const rlimit none{0, files.rlim_max};
  setrlimit(RLIMIT_NOFILE, &none);
  HelperProcess helper([](const HelperProcess::Send& send) { send("x", 1); });
  setrlimit(RLIMIT_NOFILE, &files);
  char result = 0;
  EXPECT_FALSE(helper.receive(&result, 1, 2s));
  EXPECT_FALSE(helper.is_late());
}

TEST(HelperProcessTest, MemoryEndsAtOneGigabyte) {
  HelperProcess helper([](const HelperProcess::Send& send) {
    // 1100 << 20 is 1,153,433,600 bytes, above the 1,073,741,824 of a gigabyte, so malloc gives
    // null and nothing more is sent.
    for (const std::size_t megabytes : {100, 1100}) {
      void* const room = std::malloc(megabytes << 20);
      if (!room) return;
      send(&megabytes, sizeof megabytes);
      std::free(room);
    }
  });
  std::size_t megabytes = 0;
  EXPECT_TRUE(helper.receive(&megabytes, sizeof megabytes, 10s));
  EXPECT_FALSE(helper.receive(&megabytes, sizeof megabytes, 10s));
  EXPECT_EQ(megabytes, 100u);
}

}  // namespace
}  // namespace tevk
