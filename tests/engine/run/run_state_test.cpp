/*
 * Checks how progress reaches the host and its answer comes back, and how an image's name is
 * shortened. Both live in state shared by the process, so each test puts it back at the end.
 */
#include "engine/run/run_state.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

// Copies the record into the test's variable and asks to stop at 50 percent alone.
int32_t note_percent(PROGRESS_RECORD* record, void* context) {
  *static_cast<PROGRESS_RECORD*>(context) = *record;
  return record->percent == 50 ? 7 : 0;
}

TEST(RunState, TellsTheHostItsProgressAndStopsWhenTheHostAsks) {
  clear_cancel();
  set_progress_callback(nullptr, nullptr);
  EXPECT_EQ(report_progress(30), 0);

  PROGRESS_RECORD seen{};
  set_progress_callback(note_percent, &seen);
  // 150 is reported as 99.
  EXPECT_EQ(report_progress(150), 0);
  EXPECT_EQ(seen.kind, 4u);
  EXPECT_EQ(seen.percent, 99u);
  EXPECT_FALSE(run_is_cancelled());

  EXPECT_EQ(report_progress(50), 7);
  EXPECT_TRUE(run_is_cancelled());
  clear_cancel();
  // The callback points to a local variable, so it must be gone before the test returns.
  set_progress_callback(nullptr, nullptr);
}

TEST(RunState, NamesTheImageByItsFile) {
  set_image_name("c:/a/b.tif");
  EXPECT_EQ(image_file_stem(), "b");
  EXPECT_EQ(image_file_path(), "c:/a/b.tif");
  set_image_name(nullptr);
  EXPECT_EQ(image_file_stem(), "none");
}

}  // namespace
}  // namespace tevk
