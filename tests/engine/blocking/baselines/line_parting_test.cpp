/*
 * Checks how a line that wrongly holds two rows is parted, at a gap or by height. `MixedLine`
 * forces the rows together, and each split returns the new line with the members it took, or null
 * when there is nothing to part.
 */
#include "engine/blocking/baselines/line_parting.h"

#include <gtest/gtest.h>

#include "engine/blocking/line_ops.h"
#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

constexpr int kLeastHeight = 10;

/// All rows as one line along the first row's baseline.
class MixedLine : public TEXT_LINE {
 public:
  explicit MixedLine(const std::vector<BlockRow>& rows) {
    blocking_record = std::make_unique<BK_LINE>(this);
    for (const BlockRow& row : rows) {
      for (int i = 0; i < row.count; ++i) line_add_component(line(), block(row.box(i)));
    }
    // Set by hand instead of fitted: a fit over both rows could settle between them, while the
    // tests need the first row's level.
    line().slope = 0;
    line().baseline = line().bottom = rows.front().bottom;
    line().top_line = line().top = rows.front().bottom - rows.front().height;
  }
  BK_LINE& line() { return *bk_line_of(*this); }
};

TEST(LinePartingTest, PartsALineAtAGapWhereItsLevelChanges) {
  const struct {
    const char* what;
    BlockRow right;
    std::size_t moved;
  } cases[] = {
      {"another level behind a gap", {.left = 340, .bottom = 115, .count = 6}, 6},
      {"the same level", {.left = 340, .bottom = 105, .count = 6}, 0},
      {"no gap", {.left = 280, .bottom = 115, .count = 6}, 0},
      {"a single letter", {.left = 340, .bottom = 115, .count = 1}, 0},
  };
  // The left row ends at column 270, so 340 leaves a gap of 70 and 280 the usual 10. A step of 15
  // rows parts the line, one of 5 doesn't.
  for (const auto& [what, right, moved] : cases) {
    MixedLine line({{.count = 6}, right});
    const std::unique_ptr<TEXT_LINE> added = split_line_at_gap(line.line(), 20, kLeastHeight);
    EXPECT_EQ(added ? bk_line_of(*added)->members.size() : 0, moved) << what;
    EXPECT_DOUBLE_EQ(added ? bk_line_of(*added)->baseline : right.bottom, right.bottom) << what;
  }
}

TEST(LinePartingTest, TakesOutWhatLiesBelowTheBaseline) {
  // The low blocks cover rows 105 to 135, wholly below the baseline at 100, and share columns with
  // the others, so no gap could part them.
  MixedLine line({{.count = 6}, {.left = 110, .bottom = 135, .count = 4}});
  const std::unique_ptr<TEXT_LINE> low = split_low_members(line.line(), kLeastHeight, 60);
  ASSERT_TRUE(low);
  EXPECT_EQ(bk_line_of(*low)->members.size(), 4u);
  EXPECT_DOUBLE_EQ(bk_line_of(*low)->baseline, 135);
  EXPECT_EQ(line.line().members.size(), 6u);
  // With the low blocks gone, a second call finds nothing more to take.
  EXPECT_FALSE(split_low_members(line.line(), kLeastHeight, 60));
}

}  // namespace
}  // namespace tevk
