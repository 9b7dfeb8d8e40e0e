/*
 * Runs the step that gathers the blocks of a text region into lines, and checks the lines, the
 * progress reports and the effect of cancelling. The blocks are built by hand in a TextPage, so no
 * image has to be traced. The fixture installs a progress callback that notes the percentages and
 * asks for a stop at a chosen one. Two further tests look at the making of polygons and at the way
 * finished lines are turned back into one list of groups.
 */
#include "engine/face/locate/blocking_driver.h"

#include <gtest/gtest.h>

#include "engine/blocking/line_groups.h"
#include "engine/run/run_state.h"
#include "host/base/settings.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

constexpr int kRows = 3, kColumns = 20;

/// Rows of solid blocks, 20 wide and 30 high, as decomposition hands them over.
POLY_REGN& add_blocks(TextPage& text) {
  constexpr int kLeft = 300, kTop = 600, kStepX = 30, kStepY = 60;
  POLY_REGN& region = add_region(text.root, TEXT_REGN, {290, 590, 910, 760});
  for (int i = 0; i < kRows * kColumns; ++i) {
    // Block 25 is column 5 of row 1 and lands at left 450, top 660. The last one, 59, ends at 890
    // and 750, still inside the region's box.
    const int left = kLeft + i % kColumns * kStepX, top = kTop + i / kColumns * kStepY;
    CHAR_GROUP* block = group_init_from_outline(&add_outline(region, {left, top, left + 20, top + 30}));
    // The band is set to the block's own height, so rows are told apart by the blocks alone.
    block->band_top = block->box.top;
    block->band_bottom = block->box.bottom;
    region.groups.append_at_end(block);
  }
  text.page.text_regions.append_at_end(&region);
  return region;
}

class BlockingTest : public testing::Test {
 protected:
  BlockingTest() {
    clear_cancel();
    reports.clear();
    // No percentage is -1, so a run goes through unless a test chooses another value.
    cancel_at = -1;
    set_progress_callback(
        [](PROGRESS_RECORD* record, void*) -> int32_t {
          reports.push_back(static_cast<int>(record->percent));
          return static_cast<int>(record->percent) == cancel_at;
        },
        nullptr);
  }
  ~BlockingTest() override {
    // The callback and the cancel flag outlast the fixture, so both are cleared here; otherwise
    // later tests would report into this list or start out cancelled.
    set_progress_callback(nullptr, nullptr);
    clear_cancel();
  }

  // Static because the callback is a lambda without captures and has no fixture to reach. The
  // constructor therefore has to reset both for every test.
  static inline std::vector<int> reports;
  static inline int cancel_at;
  TextPage text;
};

TEST_F(BlockingTest, AnEmptyPageReportsNothing) {
  EXPECT_EQ(run_blocking(text.page), PageLayout::upright);
  EXPECT_TRUE(reports.empty());
}

TEST_F(BlockingTest, ACancelledRunMakesNoLines) {
  const POLY_REGN& region = add_blocks(text);
  cancel_at = 0;
  EXPECT_EQ(run_blocking(text.page), PageLayout::upright);
  // The report of 0 is made before the work starts, and the stop it asks for must keep all later
  // reports from coming.
  EXPECT_EQ(reports, std::vector{0});
  EXPECT_TRUE(region.text_lines.empty());
}

TEST_F(BlockingTest, RowsOfBlocksBecomeLines) {
  add_blocks(text);
  run_blocking(text.page);
  EXPECT_EQ(reports, (std::vector{0, 5, 10, 60, 80}));
  ASSERT_EQ(text.line_counts(), std::vector{kRows});
  const POLY_REGN& region = *text.page.text_regions.front();
  // The blocks have moved into the lines, so the region must hold none of them in its own lists.
  EXPECT_TRUE(region.groups.empty() && region.loose_groups.empty());

  int top = 0;
  for (const TEXT_LINE* line : region.text_lines) {
    const BK_LINE& bk_line = *bk_line_of(*line);
    EXPECT_EQ(bk_line.members.size(), std::size_t{kColumns});
    EXPECT_NEAR(line_size(bk_line).cap_height, 30, 0.01);
    // The blocks are all 30 high, so there are no small letters to measure; 22.2 is 0.74 of that
    // height.
    EXPECT_NEAR(line_size(bk_line).x_height, 22.2, 0.05);
    int left = 0;
    for (const CHAR_GROUP* member : bk_line.members) {
      EXPECT_EQ(member->rows.base, member->box.bottom);
      // Lines must come from top to bottom and members from left to right. The tops are 600, 660
      // and 720, each compared with the line before.
      EXPECT_GT(member->box.top, top);
      EXPECT_GT(member->box.left, left);
      left = member->box.left;
    }
    top = bk_line.members.front()->box.top;
  }
}

TEST_F(BlockingTest, LettersOfAPdfAreItsCells) {
  add_blocks(text);
  text.page.textual_pdf = true;
  run_blocking(text.page);
  EXPECT_EQ(blocking_of(*text.page.text_regions.front()).cell_count, kRows * kColumns);
}

TEST_F(BlockingTest, ThinRegionsStayInPleadingsAndDocuments) {
  struct {
    const char* name;
    const char* pleading;
    bool textual_pdf;
    bool stays;
  } cases[] = {{"a scan", "0", false, false}, {"a pleading", "1", false, true}, {"a PDF's text", "0", true, true}};
  for (const auto& test : cases) {
    TextPage page;
    // A region only 4 wide and 70 high, like a stroke or a rule, which is dropped from a scan but
    // stays in the other two cases.
    page.add_text({{100, 100, 104, 170}});
    set_setting("Kernel.LegalPleading", test.pleading);
    page.page.textual_pdf = test.textual_pdf;
    make_polygons(page.page);
    EXPECT_EQ(page.page.text_regions.size(), test.stays ? 1u : 0u) << test.name;
  }
  // The setting was made without an override, so it has to be put back by hand for the tests that
  // follow.
  set_setting("Kernel.LegalPleading", "0");
}

TEST_F(BlockingTest, LinesFlattenIntoGroupsThatFollowEachOther) {
  const POLY_REGN& region = text.add_paragraph({100, 100}, 45, 2);
  text.read_as(region, u"abcd");
  flatten_lines_to_groups(text.page.text_regions);

  std::vector<BreakKind> spaces;
  for (const CHAR_GROUP* group : region.groups) {
    spaces.push_back(group->space_kind);
    if (group->space_kind != BreakKind::none) continue;
    // A letter's result ends at the group that follows it in the region, so the results form a
    // chain that can be walked from one letter to the next.
    EXPECT_EQ(group->starting_results.front()->end_group, region.groups.next_of(group));
  }
  constexpr BreakKind letter = BreakKind::none, space = BreakKind::real;
  // Either line gives two letters and a space after them, the last line too. That final space is
  // the end group of the last line.
  EXPECT_EQ(spaces, (std::vector{letter, letter, space, letter, letter, space}));
  EXPECT_EQ(region.text_lines.back()->first_group->box.left, 100);
  EXPECT_EQ(region.text_lines.back()->end_group, region.groups.back());
}

}  // namespace
}  // namespace tevk
