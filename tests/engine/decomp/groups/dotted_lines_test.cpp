/*
 * Checks how repeated pieces are joined into dotted or dashed lines, and when a rule becomes the
 * underline of nearby text. Pieces draws the same chain along a row or down a column, marks its
 * groups as sure repeats and passes them through a grid to join_repeat_chains. The groups have to
 * be in the grid before the joining and are drained back to the page afterwards, so what is then
 * in page.clumps has stayed text. A joined line is found at the front of the region's rule lines.
 */
#include "engine/decomp/groups/dotted_lines.h"

#include <gtest/gtest.h>

#include "engine/decomp/groups/lines_by_text.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/axis.h"
#include "tests/engine/decomp/groups/group_page.h"

namespace tevk {
namespace {

// Pieces are drawn on 1000 by 1000 pixels either way; the box given to the grid decides how large
// the page counts.
constexpr I2BOX kLargePage(0, 0, 3000, 3000), kUsualPage(0, 0, 1000, 1000);

/// A large page with pieces in a row or, turned over, in a column.
class Pieces {
 public:
  explicit Pieces(Axis axis) : page(1000, 1000), axis_(axis) {}

  void add(int place, int length, int thickness = 4) {
    if (axis_ == Axis::horizontal) page.ink(place, 500, length, thickness);
    if (axis_ == Axis::vertical) page.ink(500, place, thickness, length);
  }
  /// Marks all pieces as repeats and joins them; the line that came of it, or null.
  const CLUMP* join(const I2BOX& page_box = kLargePage) {
    page.find_clumps();
    const bool is_row = axis_ == Axis::horizontal;
    for (CHAR_GROUP* clump : page.clumps) {
      clump->shape_class = 1;
      clump->flags.set(is_row ? GroupFlag::sure_row_repeat : GroupFlag::sure_column_repeat);
    }
    CLUMP_BUCKETS grid(page_box, 300);
    grid.refill(page.clumps);
    join_repeat_chains(grid);
    grid.drain(page.clumps);
    return page.region->rule_lines.front();
  }

  ClumpPage page;

 private:
  Axis axis_;
};

constexpr Axis kBothAxes[] = {Axis::horizontal, Axis::vertical};

TEST(DottedLinesTest, CountsMissingAndTouchingDots) {
  for (const Axis axis : kBothAxes) {
    Pieces dots(axis);
    // Places lie 12 apart. Nothing is drawn at 9, and the piece at 19 is 4 + 12 = 16 long, so it
    // covers place 20 too: 29 pieces stand for 31 units. The last dot begins at 100 + 12 * 30 =
    // 460 and ends at 464, which makes the length 364.
    for (int i = 0; i < 31; ++i) {
      if (i != 9 && i != 20) dots.add(100 + 12 * i, i == 19 ? 16 : 4);  // none, and two in one piece
    }
    const CLUMP* line = dots.join();
    ASSERT_TRUE(line);
    const bool is_row = axis == Axis::horizontal;
    EXPECT_EQ(line->kind, is_row ? ClumpKind::row : ClumpKind::column);
    EXPECT_EQ(line->style, ClumpStyle::dotted);
    EXPECT_EQ(line->unit_count, 31);
    EXPECT_EQ(line->unit_size, 4);
    EXPECT_EQ(line->thickness, 4);
    EXPECT_EQ(line->length, 364);
    EXPECT_EQ(line->end_a, is_row ? F4COORD(100, 502) : F4COORD(502, 100));
    EXPECT_EQ(line->box, is_row ? I2BOX(100, 500, 464, 504) : I2BOX(500, 100, 504, 464));
    EXPECT_EQ(line->members.size(), 29u);
    for (const POLY_BASE* member : line->members) {
      EXPECT_EQ(member->get_tag(), static_cast<int>(line->kind));
      EXPECT_TRUE(member->test_flag(NodeFlag::line_part));
    }
    EXPECT_TRUE(dots.page.clumps.empty()) << "the dots are no text any more";
  }
}

TEST(DottedLinesTest, OnlyTheLastDashOfAColumnMayBeShort) {
  for (const Axis axis : kBothAxes) {
    Pieces dashes(axis);
    // The eighth dash is 10 long instead of 24. A column still counts it, while a row counts
    // seven.
    for (int i = 0; i < 8; ++i) dashes.add(100 + 40 * i, i == 7 ? 10 : 24);
    const CLUMP* line = dashes.join();
    ASSERT_TRUE(line);
    EXPECT_EQ(line->style, ClumpStyle::dashed);
    EXPECT_EQ(line->unit_count, axis == Axis::vertical ? 8 : 7);
  }
}

TEST(DottedLinesTest, OnUsualPagesOnlyDashesAreJoined) {
  // The pieces stand 28 apart in each case, so their shape decides: 12 by 4 passes as a dash and a
  // 4 by 4 dot does not, and an upright stroke of 20 passes when 4 thick but not when 7 thick.
  const struct {
    const char* what;
    Axis axis;
    int length, thickness;
    bool is_line;
  } cases[] = {
      {"dashes below text", Axis::horizontal, 12, 4, true},
      {"a leader", Axis::horizontal, 4, 4, false},
      {"upright dashes", Axis::vertical, 20, 4, true},
      {"a column of ones", Axis::vertical, 20, 7, false},
  };
  for (const auto& [what, axis, length, thickness, is_line] : cases) {
    Pieces pieces(axis);
    for (int i = 0; i < 20; ++i) pieces.add(100 + 28 * i, length, thickness);
    EXPECT_EQ(pieces.join(kUsualPage) != nullptr, is_line) << what;
  }
}

// Three dots make no line; their groups go back to the list marked as a rejected chain. The
// slanted row has twenty dots, but sinks one pixel at each step, 19 in all.
TEST(DottedLinesTest, ShortOrCrookedChainsStayText) {
  for (const Axis axis : kBothAxes) {
    Pieces few(axis);
    for (int i = 0; i < 3; ++i) few.add(100 + 12 * i, 4);
    EXPECT_FALSE(few.join());
    EXPECT_EQ(few.page.clumps.size(), 3u);
    for (const CHAR_GROUP* clump : few.page.clumps) EXPECT_TRUE(clump->flags.has(GroupFlag::rejected_chain));
  }
  Pieces slanted(Axis::horizontal);
  for (int i = 0; i < 20; ++i) slanted.page.ink(100 + 12 * i, 500 + i, 4, 4);
  EXPECT_FALSE(slanted.join());
}

// The groups carry the reading '1' as a first result, so the column is kept as text and loses its
// repeat flags. In the next test ten strokes of the same size and spacing, with no reading, do
// become a line.
TEST(DottedLinesTest, AColumnOfOnesIsText) {
  Pieces ones(Axis::vertical);
  for (int i = 0; i < 10; ++i) ones.add(100 + 30 * i, 20);
  ones.page.find_clumps();
  for (CHAR_GROUP* clump : ones.page.clumps) {
    CHAR_RESULT* result = result_init();
    result->choices.append_at_end(choice_new(choice_init_single(CHOICE_SOURCE::FWX, 0, u'1')));
    clump->starting_results.append_at_end(result);
    clump->flags.set(GroupFlag::sure_column_repeat);
  }
  CLUMP_BUCKETS grid(kLargePage, 300);
  grid.refill(ones.page.clumps);
  join_repeat_chains(grid);
  grid.drain(ones.page.clumps);
  EXPECT_EQ(ones.page.clumps.size(), 10u);
  for (const CHAR_GROUP* clump : ones.page.clumps) EXPECT_FALSE(clump->flags.has(GroupFlag::sure_column_repeat));
}

// The neighbours stand 5 pixels right of the strokes and end at the same height, 120 for the first
// pair. join() marks them as repeats as well, so it is their place beside the strokes that keeps a
// line from being made.
TEST(DottedLinesTest, EqualLettersBelowOneAnotherAreText) {
  for (const bool are_in_words : {false, true}) {
    Pieces letters(Axis::vertical);
    for (int i = 0; i < 10; ++i) {
      letters.add(100 + 30 * i, 20);
      if (are_in_words) letters.page.ink(509, 106 + 30 * i, 8, 14);
    }
    EXPECT_EQ(letters.join() == nullptr, are_in_words);
  }
}

// The rule runs from 100 to 400 at height 100 to 102. Text with its top at 76 ends at 96, close
// above, and owns the rule when it reaches to 384, not when it stops at 244. Text at 110 is close
// enough below, unless the rule is 5 thick.
TEST(LinesByTextTest, TextRightBelowOrOnAllOfARuleOwnsIt) {
  const struct {
    const char* where;
    int text_top, text_end;
    bool owns_rule;
    float thickness = 2;
  } cases[] = {
      {"far above", 60, 390, false},   {"above from end to end", 76, 390, true}, {"above a part", 76, 250, false},
      {"right below", 110, 390, true}, {"far below", 160, 390, false},           {"below a bar", 110, 390, false, 5},
  };
  for (const auto& [where, text_top, text_end, owns_rule, thickness] : cases) {
    ClumpPage page(500, 300);
    page.ink(100, 100, 300, 2);
    for (int x = 110; x < text_end; x += 20) page.ink(x, text_top, 14, 20);
    page.find_clumps();
    CLUMP* rule = new CLUMP;
    rule->box = {100, 100, 400, 102};
    rule->end_a = {100, 101};
    rule->end_b = {400, 101};
    rule->length = 300;
    rule->thickness = thickness;
    rule->kind = ClumpKind::row;
    rule->members.append_at_end(&page.at(100, 100));
    page.region->rule_lines.append_at_end(rule);
    CLUMP_BUCKETS grid(page.box(), 300);
    grid.refill(page.clumps);
    retype_lines_by_text(*page.region, grid);
    EXPECT_EQ(rule->kind, owns_rule ? ClumpKind::underline : ClumpKind::row) << where;
    // The outline the rule was made from has to take the new kind as its tag too.
    EXPECT_EQ(page.at(100, 100).get_tag() == static_cast<int>(ClumpKind::underline), owns_rule) << where;
    grid.drain(page.clumps);
  }
}

}  // namespace
}  // namespace tevk
