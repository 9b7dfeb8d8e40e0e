/*
 * Checks what restore_underlines does with groups set aside, strokes held out and shapes that
 * reach over more than one line. The fixture draws the ink, lets BlockPage make lines of it and
 * then runs the pass on that page. Most tests compare member_counts, the number of members of each
 * line in list order.
 */
#include "engine/blocking/underline_restore.h"

#include <gtest/gtest.h>

#include "tests/engine/blocking/drawn_region.h"

namespace tevk {
namespace {

const BlockRow kUpper{.bottom = 100, .count = 10};
const BlockRow kLower{.bottom = 160, .count = 10};

class UnderlineRestoreTest : public testing::Test {
 protected:
  /// Lines of a drawing; `set_aside` go into the set-aside groups of the first.
  void restore(const std::vector<I2BOX>& ink, const std::vector<I2BOX>& set_aside = {}) {
    region_ = std::make_unique<DrawnRegion>(ink);
    page_ = std::make_unique<BlockPage>(*region_);
    page_->make_lines();
    // These groups come in after make_lines, so that it cannot make them members of a line itself.
    for (const I2BOX& box : set_aside) region_->bk_line(0).set_aside.append_at_end(block(box));
    BlockingPage page = page_->page();
    restore_underlines(page);
  }
  std::vector<std::size_t> member_counts() const {
    std::vector<std::size_t> counts;
    for (const TEXT_LINE* line : region_->text_lines) counts.push_back(bk_line_of(*line)->members.size());
    return counts;
  }

  std::unique_ptr<DrawnRegion> region_;
  std::unique_ptr<BlockPage> page_;
};

using Counts = std::vector<std::size_t>;

TEST_F(UnderlineRestoreTest, FindsAPlaceForWhatWasSetAside) {
  const I2BOX letter(400, 75, 420, 103);
  const I2BOX underline(100, 104, 400, 106);
  const I2BOX speck(100, 40, 104, 44);
  // The letter, at rows 75 to 103, becomes the eleventh member of the upper line. The flat stroke
  // is held out, and the 4 by 4 speck high above the line is removed and counted.
  restore(std::vector<I2BOX>() + kUpper + kLower, {letter, underline, speck});
  EXPECT_EQ(member_counts(), Counts({11, 10}));
  EXPECT_EQ(region_->bk_line(0).held_out.size(), 1u);
  EXPECT_EQ(region_->removed_set_aside.total, 1);
}

TEST_F(UnderlineRestoreTest, ShortUnderlinesThatWereHeldOutBecomeRuleLines) {
  const I2BOX underline(220, 106, 290, 109);
  region_ = std::make_unique<DrawnRegion>(std::vector<I2BOX>{underline} + kUpper);
  CHAR_GROUP* stroke = region_->groups.back();
  // The stroke is taken from the back of the list, so its box is checked before it is removed.
  ASSERT_EQ(stroke->box, underline);
  region_->groups.remove(stroke);
  page_ = std::make_unique<BlockPage>(*region_);
  page_->make_lines();
  region_->bk_line(0).held_out.append_at_end(stroke);
  BlockingPage page = page_->page();
  // The second run meets the rule line that the first one made, and must not add another.
  for (int run = 0; run < 2; ++run) {
    restore_underlines(page);
    ASSERT_EQ(region_->rule_lines.size(), 1u);
    EXPECT_EQ(region_->rule_lines.front()->kind, ClumpKind::underline);
    EXPECT_EQ(region_->rule_lines.front()->box, underline);
  }
}

TEST_F(UnderlineRestoreTest, GivesALetterOverSeveralLinesALineOfItsOwn) {
  // The letter spans rows 40 to 160 and so both lines. It gets a line before them, with its own
  // bottom, 160, as the baseline.
  restore(std::vector<I2BOX>() + kUpper + kLower, {{60, 40, 95, 160}});
  EXPECT_EQ(member_counts(), Counts({1, 10, 10}));
  const TEXT_LINE& line = region_->line(0);
  EXPECT_TRUE(line.flags.has(TextLineFlag::single_group));
  EXPECT_EQ(bk_line_of(line)->baseline, 160);
}

TEST_F(UnderlineRestoreTest, CutsLettersOfTwoLinesThatTouch) {
  std::vector<I2BOX> ink = std::vector<I2BOX>() + kUpper + kLower;
  // The bar starts inside a letter of the upper line and ends inside one of the lower, so three
  // shapes become one, 90 rows high. A member of 60 rows or more would mean that it was not cut.
  ink.push_back({258, 95, 262, 135});  // from the sixth letter of one line to that of the other
  restore(ink);
  ASSERT_EQ(member_counts(), Counts({10, 10}));
  for (int i : {0, 1}) {
    for (const CHAR_GROUP* member : region_->bk_line(i).members) {
      EXPECT_LT(member->box.height(), 60);
      EXPECT_EQ(member->rows.base, i == 0 ? 100 : 160);
    }
  }
}

TEST_F(UnderlineRestoreTest, LeavesAnInitialBeforeTwoLinesWhole) {
  std::vector<I2BOX> ink = std::vector<I2BOX>() + kUpper + kLower;
  // This shape also reaches down to 160, but it starts level with the upper letters and touches
  // none of them. It joins the upper line as its first member, uncut.
  ink.push_back({60, 68, 85, 160});
  restore(ink);
  ASSERT_EQ(member_counts(), Counts({11, 10}));
  EXPECT_EQ(region_->bk_line(0).members.front()->box, I2BOX(60, 68, 85, 160));
}

TEST_F(UnderlineRestoreTest, DropsLinesWithoutMembers) {
  restore(std::vector<I2BOX>() + kUpper);
  // The pass has already run once; the empty line is added by hand, with a blocking record, for a
  // second run to drop.
  region_->text_lines.append_at_end(new TEXT_LINE);
  region_->text_lines.back()->blocking_record = std::make_unique<BK_LINE>(region_->text_lines.back());
  BlockingPage page = page_->page();
  restore_underlines(page);
  EXPECT_EQ(member_counts(), Counts({10}));
}

}  // namespace
}  // namespace tevk
