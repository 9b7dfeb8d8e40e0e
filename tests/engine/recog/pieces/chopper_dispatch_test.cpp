/*
 * Replaces the registry of choppers with a single simple one and checks how dispatch_chopper uses
 * it: which cells it offers, when it goes on with the pieces, and how the results are linked
 * afterwards. A test builds a cell from blocks, hands over the columns where cuts may be made, and
 * counts the cuts. find_column proposes a cut and part_outlines carries it out, so the
 * dispatcher's own rules decide the rest.
 */
#include <gtest/gtest.h>

#include <vector>

#include "engine/chop/chopper.h"
#include "engine/debug/channel.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "engine/recog/pieces/chopper_dispatch.h"
#include "tests/engine/model/groups/result_spans.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

// Shared with find_column, which is registered as a plain function and has no other way to get at
// the columns.
std::vector<int> offered_columns;

/// Offers each column once, for a cell that it runs through.
std::optional<ChopperCut> find_column(const ChopperInput& input) {
  const I2BOX& box = input.cell.box;
  for (int& column : offered_columns) {
    // A column on the edge of the box doesn't count. One that was used becomes -1, which lies
    // outside every cell here, as they start at 0.
    if (column <= box.left || column >= box.right) continue;
    std::optional<ChopperCut> cut(std::in_place);
    cut->start = {column, box.bottom};
    // The cut starts at the bottom and runs up, hence the negative height.
    cut->vector = {0, -box.height()};
    column = -1;
    return cut;
  }
  return {};
}

/// Cuts no outline: each goes to the side where it begins.
CHAR_GROUP* part_outlines(ChopperCut& cut, DLIST_ITERATOR<CHAR_GROUP>& place, POLY_REGN& region) {
  CHAR_GROUP* group = *place;
  ISLIST<POLY_STEP> left, right;
  while (POLY_STEP* outline = group->outlines.pop_front()) {
    (outline->box.left < cut.start.x ? left : right).append_at_end(outline);
  }
  CHAR_GROUP* piece = group_init_copy(*group);
  group_move_outline_boxes(*group, left);
  group_move_outline_boxes(*piece, right);
  // The group itself keeps the left part, so pointers to it stay good; only the right part is a
  // new group.
  group_insert_piece(group, piece, region.groups);
  return piece;
}

/// Groups of blocks, which are 10 columns wide and 5 apart, and the only chopper for them.
class ChopperDispatch : public testing::Test {
 protected:
  ChopperDispatch() {
    chopper_registry() = {};
    chopper() = {
        .name = "test", .channel = &debug_channel(ChannelId::unnamed), .find_cut = find_column, .split = part_outlines};
  }
  ~ChopperDispatch() override { chopper_registry() = before_; }
  static CHOPPER& chopper() { return chopper_registry()[kKnownLetterChop]; }

  /// One group for each number, of so many blocks. Answers the result that spans them all.
  CHAR_RESULT& make_cell(std::initializer_list<int> groups) {
    int left = 0;
    for (int blocks : groups) {
      ISLIST<POLY_STEP> outlines;
      // Four blocks cover columns 0 to 10, 15 to 25, 30 to 40 and 45 to 55, so gaps can be cut at
      // 12, 27 and 42.
      for (; blocks > 0; --blocks, left += 15) {
        POLY_STEP* outline = make_rectangle({left, 0, left + 10, 20}).release();
        region_.add_child(outline);
        outlines.append_at_end(outline);
      }
      CHAR_GROUP* group = group_init();
      group_move_outline_boxes(*group, outlines);
      // The previous group is still the last one here; its result must end where the new group
      // begins.
      if (CHAR_GROUP* previous = region_.groups.back()) result_set_end(*previous->starting_results.front(), group);
      region_.groups.append_at_end(group);
      group_add_result(group, nullptr);
    }
    CHAR_GROUP* first = region_.groups.front();
    return groups.size() == 1 ? *first->starting_results.front()
                              : *result_make_span(first, nullptr, region_.groups, false);
  }
  int cuts_made(CHAR_RESULT& cell, std::vector<int> columns, int min_width = 30) {
    // Columns left over from an earlier call are replaced, so each call starts with its own offers
    // only.
    offered_columns = std::move(columns);
    return dispatch_chopper(cell, {.region = region_, .stamp = 300}, min_width);
  }

  POLY_REGN region_;

 private:
  // Initialised before the constructor's body empties the registry, so it holds the real choppers,
  // which the destructor puts back.
  const std::array<CHOPPER, kChopStageCount> before_ = chopper_registry();
};

TEST_F(ChopperDispatch, CutsWidePiecesOn) {
  CHAR_RESULT& cell = make_cell({4});
  // The cell is 55 columns wide. The cut at 27 leaves 0 to 25 and 30 to 55, both under the minimum
  // of 30, so 12 and 42 are never used.
  EXPECT_EQ(cuts_made(cell, {27, 12, 42}), 1) << "both pieces are 25 columns wide";
  EXPECT_EQ(cell.group_count, 2) << "it still stands for the whole";
  EXPECT_EQ(region_.groups.front()->starting_results.front()->chop_score, 255);

  EXPECT_EQ(cuts_made(cell, {}), 0);
  EXPECT_FALSE(chopper_may_retry(cell));
  EXPECT_EQ(cuts_made(cell, {42}), 0) << "every chopper had its turn";
}

TEST_F(ChopperDispatch, PassesOverChoppersThatAreSwitchedOff) {
  INT_THRESHOLD control(CDM_DISABLE);
  const DEBUG_CHANNEL channel{"test", control};
  chopper().channel = &channel;
  EXPECT_EQ(cuts_made(make_cell({4}), {27}), 0);
}

TEST_F(ChopperDispatch, LastChopperOnlyGetsCellsWithRoomForTwo) {
  // The test chopper moves to the last stage, and the empty entry from there takes its old place.
  std::swap(chopper(), chopper_registry()[kCutPathChop]);
  CHAR_RESULT& cell = make_cell({2});
  LineRows& rows = cell.first_group->rows;
  rows.mean = 0, rows.base = 50;
  // The cell is 25 columns wide and small letters are 50 high, exactly half, which isn't enough.
  // At a height of 40 the half is 20, and the cut is made.
  EXPECT_EQ(cuts_made(cell, {12}), 0) << "half as wide as small letters are high";
  rows.base = 40;
  EXPECT_EQ(cuts_made(cell, {12}), 1);
}

TEST_F(ChopperDispatch, LastChopperGetsNarrowPiecesThatMayHaveBeenCutWrong) {
  std::swap(chopper(), chopper_registry()[kCutPathChop]);
  CHAR_RESULT& cell = make_cell({2});
  LineRows& rows = cell.first_group->rows;
  rows.mean = 0, rows.base = 50;
  // The same 25 columns against 50 rows are refused without this mark.
  cell.first_group->split_marks.set(SplitMark::left_cut);
  EXPECT_EQ(cuts_made(cell, {12}), 1);
}

TEST_F(ChopperDispatch, CutsOnUntilPiecesAreNarrow) {
  CHAR_RESULT& cell = make_cell({4});
  EXPECT_EQ(cuts_made(cell, {27, 12, 42}, 20), 3);
  // Each group lists how many groups its results span. The first begins the whole of 4, its half
  // of 2 and itself; the third begins the other half.
  EXPECT_EQ(result_spans(region_.groups), "124 1 12 1 ");
}

TEST_F(ChopperDispatch, JoinsThePiecesToTheRestOfTheCell) {
  EXPECT_EQ(cuts_made(make_cell({1, 2}), {27}), 1);
  // Column 27 splits the second group, which reaches from 15 to 40. The first group now begins
  // results over one, two and all three groups.
  EXPECT_EQ(result_spans(region_.groups), "123 12 1 ");
}

TEST_F(ChopperDispatch, CutsNoSliversOffTheGroupsOfACell) {
  // The second group begins at column 15. The cut at 17 is refused and ends the chopper's turn, so
  // the good column 27 isn't asked for.
  EXPECT_EQ(cuts_made(make_cell({1, 2}), {17, 27}), 0) << "two columns into the second group";
  chopper().has_more = true;
  // The first call used up the turn of this cell, so its tries are cleared. With has_more set, the
  // chopper is asked again after the refusal and gets to 27.
  region_.groups.front()->starting_results.back()->chop_tries = 0;
  EXPECT_EQ(cuts_made(*region_.groups.front()->starting_results.back(), {17, 27}), 1);
}

}  // namespace
}  // namespace tevk
