/*
 * Checks that stage changes and debug flags reach the installed hooks with their values intact,
 * and that both calls do nothing without hooks.
 */
#include "engine/run/stage.h"

#include <gtest/gtest.h>

#include <string>

namespace tevk {
namespace {

// Both are at file level because the hooks are lambdas without captures.
std::string seen;
uint32_t flags = 0;

TEST(StageHook, PassesStagesToTheViewerAndIsSilentWithoutOne) {
  EXPECT_EQ(notify_stage_change(0, "Before", "Next\n-", StageStop::by_name), 0u);
  // No hook is there to receive these bits, so `flags` stays 0.
  set_debug_flag_bits(62, 0);

  install_stage_hooks({.stage = [](int level, const char* finished, const char* next, StageStop stop) -> uint32_t {
                         seen = std::to_string(level) + finished + "|" + next + std::to_string(static_cast<int>(stop));
                         return 4;
                       },
                       .flags = [](uint32_t set, uint32_t clear) { flags = (flags & ~clear) | set; }});
  EXPECT_EQ(notify_stage_change(2, "Precore", "Precore Classify\n-", StageStop::as_before), 4u);
  // The 3 at the end is the numeric value of `as_before`.
  EXPECT_EQ(seen, "2Precore|Precore Classify\n-3");
  set_debug_flag_bits(62, 0);
  // Sets bit 1 and clears bit 2: 62 without 2 is 60, and with 1 it is 61.
  set_debug_flag_bits(1, 2);
  EXPECT_EQ(flags, 61u);
  install_stage_hooks({});
}

}  // namespace
}  // namespace tevk
