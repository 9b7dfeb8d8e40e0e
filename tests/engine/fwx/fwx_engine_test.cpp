/*
 * Drives the engine through its life of starting, setting parameters, recognising and shutting
 * down, and checks the codes returned for calls that come too early, twice or with bad values. The
 * engine is one global state, so each test has to end with a shutdown that succeeds, or the next
 * one couldn't start it.
 */
#include "engine/fwx/fwx_engine.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

TEST(FwxEngine, RefusesWhatComesAtTheWrongTime) {
  EXPECT_EQ(fwx_shutdown(), kFwxRefused);
  ASSERT_EQ(fwx_init(), 0);
  EXPECT_EQ(fwx_init(), kFwxRefused);

  // Parameters are applied one by one up to the unknown 99. The detail before it is kept, and 26
  // behind it doesn't become 3.
  const FWX_PARAMETER with_unknown[] = {{kFwxDetail, 1}, {0, 5}, {99, 1}, {26, 3}};
  EXPECT_EQ(fwx_set_parameters(with_unknown), kFwxUnknownParameter);
  EXPECT_EQ(fwx_get_run_parameter(kFwxDetail), 1) << "those before hold";
  EXPECT_EQ(fwx_get_run_parameter(26), 1);
  EXPECT_EQ(fwx_get_run_parameter(0), kFwxNoValue);

  fwx_begin_recognition(300);
  EXPECT_EQ(fwx_get_run_parameter(kFwxDetail), 1);
  const FWX_PARAMETER detail[] = {{kFwxDetail, 2}};
  EXPECT_EQ(fwx_set_parameters(detail), kFwxRefused);
  // Recognition may begin again without a shutdown, and the resolution then picks the detail anew.
  fwx_begin_recognition(200);
  EXPECT_EQ(fwx_get_run_parameter(kFwxDetail), 3) << "a coarse page";
  EXPECT_EQ(fwx_shutdown(), 0);
}

TEST(FwxEngine, TellsItsState) {
  const FWX_PARAMETER no_memory[] = {{kFwxMemory, 0}}, large_step[] = {{kFwxMemoryStep, 157286400}},
                      unknown[] = {{7, 1}};
  EXPECT_EQ(fwx_init(no_memory), kFwxBadMemorySize);
  EXPECT_EQ(fwx_init(large_step), kFwxBadMemorySize);
  EXPECT_EQ(fwx_init(unknown), kFwxUnknownParameter);
  // Failed starts leave nothing running, so no shutdown is needed before the next try.
  EXPECT_EQ(fwx_get_state_word(kFwxStateBits), 0);
  const FWX_PARAMETER caller[] = {{kFwxCaller, 2}};
  ASSERT_EQ(fwx_init(caller), 0);
  EXPECT_EQ(fwx_get_state_word(kFwxStateCaller), 2);
  fwx_begin_recognition(300);
  EXPECT_EQ(fwx_get_state_word(kFwxStateBits), 0x41);
  EXPECT_EQ(fwx_get_state_word(14), 0);
  EXPECT_EQ(fwx_get_state_word(0), kFwxNoValue);

  const uint32_t languages[] = {5, 3};
  // A single language is its own set; two get a new number, 256, which the context below refers
  // to.
  EXPECT_EQ(fwx_define_language_set(std::span(languages).first(1)), 5);
  EXPECT_EQ(fwx_define_language_set(languages), 256);
  const FWX_CONTEXT_PART parts[] = {{4, 256}, {5, 0}};
  EXPECT_EQ(fwx_define_context(std::span(parts).first(1), 1), 2);
  EXPECT_EQ(fwx_define_context(parts, 1), kFwxUnknownParameter);
  EXPECT_EQ(fwx_shutdown(), 0);
}

}  // namespace
}  // namespace tevk
