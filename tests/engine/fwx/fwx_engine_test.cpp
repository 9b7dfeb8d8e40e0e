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

}  // namespace
}  // namespace tevk
