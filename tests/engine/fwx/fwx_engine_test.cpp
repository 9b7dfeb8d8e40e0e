#include "engine/fwx/fwx_engine.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

TEST(FwxEngine, RefusesWhatComesAtTheWrongTime) {
  EXPECT_EQ(fwx_shutdown(), kFwxRefused);
  ASSERT_EQ(fwx_init(), 0);
  EXPECT_EQ(fwx_init(), kFwxRefused);

  const FWX_PARAMETER with_unknown[] = {{kFwxDetail, 1}, {0, 5}, {99, 1}, {26, 3}};
  EXPECT_EQ(fwx_set_parameters(with_unknown), kFwxUnknownParameter);
  EXPECT_EQ(fwx_get_run_parameter(kFwxDetail), 1) << "those before hold";
  EXPECT_EQ(fwx_get_run_parameter(26), 1);
  EXPECT_EQ(fwx_get_run_parameter(0), kFwxNoValue);

  fwx_begin_recognition(300);
  EXPECT_EQ(fwx_get_run_parameter(kFwxDetail), 1);
  const FWX_PARAMETER detail[] = {{kFwxDetail, 2}};
  EXPECT_EQ(fwx_set_parameters(detail), kFwxRefused);
  fwx_begin_recognition(200);
  EXPECT_EQ(fwx_get_run_parameter(kFwxDetail), 3) << "a coarse page";
  EXPECT_EQ(fwx_shutdown(), 0);
}

TEST(FwxEngine, NumbersLanguageSets) {
  ASSERT_EQ(fwx_init(), 0);
  const uint32_t languages[] = {7, 2};
  EXPECT_EQ(fwx_define_language_set(std::span(languages).first(1)), 7U);
  EXPECT_EQ(fwx_define_language_set(languages), 256U);
  EXPECT_EQ(fwx_define_language_set({}), 0U);
  fwx_shutdown();
}

}  // namespace
}  // namespace tevk
