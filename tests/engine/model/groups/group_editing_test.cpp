/*
 * Checks the operations that cut, join, move, remove and copy groups in a line, and above all what
 * becomes of the results that run over several groups. A test builds a line of equal blocks, adds
 * results with span(), edits the line and compares result_spans(), a text with the lengths of the
 * results starting at each group. For three groups, "123 1 1 " means that results over one, two
 * and three groups start at the first. After the test, TearDown checks that groups, results and
 * outlines still agree with one another.
 */
#include "engine/model/groups/group_editing.h"

#include "engine/model/groups/enclosed_groups.h"

#include <gtest/gtest.h>

#include <vector>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word_graph.h"
#include "tests/engine/model/groups/result_spans.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

/// A region with a line of blocks, 10 columns wide and 5 apart; '_' stands for a space between words.
class GroupEditing : public testing::Test {
 protected:
  // Block i covers columns 15i to 15i + 10. Spaces take up an index too, so at(i) is the group of
  // character i. A line cannot start with a space, which is made from the group before it.
  void set_line(std::string_view line) {
    for (std::size_t i = 0; i < line.size(); ++i) {
      const int left = static_cast<int>(i) * 15;
      if (line[i] == '_') {
        region.groups.append_at_end(group_make_from_code(*region.groups.back(), nullptr, BreakKind::real));
        continue;
      }
      // The region takes ownership as parent, and the group merely refers to the outline.
      POLY_STEP* outline = make_rectangle({left, 0, left + 10, 20}).release();
      region.add_child(outline);
      region.groups.append_at_end(group_init_from_outline(outline));
    }
    // A second pass, because a result needs the group behind it as its end. Spaces already come
    // with a result and just get their end set; the last group gets a null end.
    for (CHAR_GROUP* group : region.groups) {
      CHAR_GROUP* next = region.groups.next_of(group);
      if (group->starting_results.empty()) {
        group_add_result(group, next);
      } else {
        result_set_end(*group->starting_results.front(), next);
      }
    }
  }
  // Counts from the front at the time of the call, so the same index can mean another group after
  // an edit. The index has to lie within the list.
  CHAR_GROUP* at(int i) const {
    CHAR_GROUP* group = region.groups.front();
    while (i-- > 0) group = region.groups.next_of(group);
    return group;
  }
  // The end is not part of the run. An end equal to the number of groups becomes null, which
  // stands for the end of the list.
  CHAR_RESULT* span(int first, int end) {
    return result_make_span(at(first), region.groups.size() > static_cast<std::size_t>(end) ? at(end) : nullptr,
                            region.groups, false);
  }

  /// Whatever was done, the results and groups must agree.
  void TearDown() override {
    EXPECT_TRUE(group_check_results({region.groups.front(), nullptr, region.groups}));
    for (CHAR_GROUP* group : region.groups) {
      int count_before = 0;
      for (CHAR_RESULT* result : group->starting_results) {
        EXPECT_FALSE(result->retired);
        EXPECT_EQ(result->first_group, group);
        EXPECT_GE(result->group_count, count_before) << "shorter runs come first";
        count_before = result->group_count;
        int count = 0;
        // Walks the run anew instead of relying on the stored count, which an edit may have
        // forgotten to adjust.
        for ([[maybe_unused]] const CHAR_GROUP* member : GroupRun(*result, region.groups)) ++count;
        EXPECT_EQ(result->group_count, count);
      }
      for (const CHAR_RESULT* result : group->ending_results) {
        EXPECT_FALSE(result->retired);
        EXPECT_EQ(result->end_group, group);
      }
      // Outlines made during an edit have to be handed to the region as well, not just to their
      // group.
      for (const POLY_STEP* outline : group->outlines) EXPECT_EQ(outline->parent, &region);
    }
  }

  POLY_REGN region;
};

TEST_F(GroupEditing, SpansRunsWithinAWord) {
  set_line("abc_d");
  // Set before the run is made, since the result gathers the strength of the cuts inside it: one
  // strong chop of 60.
  at(1)->cut_value = 60;
  const CHAR_RESULT* result = span(0, 3);
  EXPECT_EQ(result->group_count, 3);
  EXPECT_EQ(result->box, I2BOX(0, 0, 40, 20));
  EXPECT_EQ(result->perimeter, 180);
  EXPECT_EQ(result->strong_chops, 1);
  EXPECT_EQ(result->highest_chop, 60);
  // Made after the longer run, but it has to be listed before it.
  span(0, 2);
  EXPECT_EQ(result_spans(region.groups), "123 1 1 1 1 ");

  EXPECT_EQ(span(0, 5), nullptr) << "across a space";
  // A detached result knows its end but is not entered in the lists of the groups, so the spans
  // stay the same.
  const CHAR_RESULT* detached = result_make_span(at(1), at(3), region.groups, true);
  EXPECT_EQ(detached->end_group, at(3));
  EXPECT_EQ(result_spans(region.groups), "123 1 1 1 1 ");
}

TEST_F(GroupEditing, PutsACutPieceBehindItsGroup) {
  set_line("abc");
  span(0, 3);
  CHAR_GROUP* cut = at(1);
  cut->split_marks.set(SplitMark::right_cut);
  POLY_STEP* outline = make_rectangle({20, 0, 25, 20}).release();
  region.add_child(outline);
  CHAR_GROUP* piece = group_init_copy(*cut);
  piece->outlines.append_at_end(outline);
  group_insert_piece(cut, piece, region.groups);

  // The run over all three groups now has four. What stood for the cut group alone covers it and
  // the piece, and each of the two has a result of its own.
  EXPECT_EQ(result_spans(region.groups), "14 12 1 1 ");
  EXPECT_TRUE(cut->starting_results.front()->flags.has(ResultFlag::cut_piece));
  EXPECT_EQ(cut->split_marks, Flags(SplitMark::right_cut));
  // The piece is now the right end, so it inherits the old mark there and gets a new one on the
  // side of the cut.
  EXPECT_EQ(piece->split_marks, Flags(SplitMark::left_cut) | SplitMark::right_cut);
}

TEST_F(GroupEditing, KeepsAGroupWholeThatACutMisses) {
  set_line("ab");
  // The path stays at column 100, far to the right of the block, so nothing is divided and nothing
  // may change.
  EXPECT_EQ(group_cut_outline(at(0), {{100, -5}, {0, 30}, {0, 30}}, &region.groups, region), nullptr);
  EXPECT_EQ(at(0)->box, I2BOX(0, 0, 10, 20));
  EXPECT_EQ(result_spans(region.groups), "1 1 ");
}

TEST_F(GroupEditing, CutsAGroupInTwo) {
  set_line("abc");
  span(0, 2);
  span(0, 3);
  CHAR_GROUP* group = at(1);
  // The path starts below the block at column 19, and its further entries move it by rows alone.
  // Columns 15 to 25 are thus parted into 15 to 19 and 19 to 25.
  const CHAR_GROUP* piece = group_cut_outline(group, {{19, 30}, {0, -40}, {0, -40}}, &region.groups, region);
  EXPECT_EQ(at(2), piece);
  EXPECT_EQ(group->box, I2BOX(15, 0, 19, 20));
  EXPECT_EQ(piece->box, I2BOX(19, 0, 25, 20));
  EXPECT_EQ(result_spans(region.groups), "134 12 1 1 ") << "what stood for the group stands for both pieces";
  EXPECT_EQ(region.children.size(), 4u);
  for (const POLY_BASE* outline : region.children) EXPECT_EQ(outline->parent, &region);
}

TEST_F(GroupEditing, TriesASplitBeforeItIsMade) {
  set_line("abc");
  span(0, 2);
  span(0, 3);
  CHAR_GROUP* group = at(1);
  // Makes fresh outlines for each attempt, because the attempt takes them over.
  auto try_split = [&] {
    CutSides pieces;
    pieces.left.append_at_end(make_rectangle({15, 0, 19, 20}).release());
    pieces.right.append_at_end(make_rectangle({21, 0, 25, 20}).release());
    return group_trial_chain(group, pieces, region.groups);
  };
  {
    // Leaves its scope without being committed, which must undo it: the spans below are the same
    // as before.
    const TrialSplit dropped = try_split();
    EXPECT_EQ(dropped.chain.size(), 3u);
    EXPECT_EQ(dropped.left->ending_results.size(), 1u) << "what may stand before it";
  }
  EXPECT_EQ(result_spans(region.groups), "123 1 1 ");

  TrialSplit split = try_split();
  const CHAR_GROUP* left = split.left;
  // Now the pieces take the place of the group, and the region swaps one outline for two, which
  // makes four. Unlike after a cut, there is no result over the two pieces together.
  group_commit_split(group, split, region.groups, region);
  EXPECT_EQ(at(1), left);
  EXPECT_EQ(at(2)->box, I2BOX(21, 0, 25, 20));
  EXPECT_EQ(result_spans(region.groups), "134 1 1 1 ") << "the spans over the group now have its pieces";
  EXPECT_EQ(region.children.size(), 4u);
}

TEST_F(GroupEditing, JoinsTheGroupsOfAResult) {
  set_line("abcd");
  span(0, 2);
  span(0, 4);
  span(2, 4);
  for (GroupFlag flag : {GroupFlag::row_repeat, GroupFlag::sure_row_repeat}) at(1)->flags.set(flag);
  at(2)->flags.set(GroupFlag::sure_row_repeat);
  // Joins the second and third group. The runs over the first two and the last two begin or end
  // inside the new group and are dropped, while the run over all four now counts three.
  group_join_result(result_make_span(at(1), at(3), region.groups, true), region.groups);
  EXPECT_EQ(result_spans(region.groups), "13 1 1 ");
  EXPECT_EQ(at(1)->box, I2BOX(15, 0, 40, 20));
  EXPECT_EQ(at(1)->outlines.size(), 2u);
  EXPECT_FALSE(at(1)->flags.has(GroupFlag::row_repeat)) << "only what both groups had";
  EXPECT_TRUE(at(1)->flags.has(GroupFlag::sure_row_repeat));
}

TEST_F(GroupEditing, GoesOnWithoutARemovedGroup) {
  set_line("abcde");
  span(0, 2);
  span(0, 3);
  span(1, 4);
  CHAR_GROUP* next = at(2);
  // Of the runs from the first group, the one of two shrinks to that group alone, which has a
  // result already, and the one of three shrinks to two. The run that began at the removed group
  // now begins at the next.
  EXPECT_EQ(group_remove(at(1), region, 0), next);
  EXPECT_EQ(result_spans(region.groups), "12 12 1 1 ");
  EXPECT_EQ(region.children.size(), 4u);
  span(1, 4);
  EXPECT_EQ(group_remove(at(3), region, 0), nullptr);
  EXPECT_EQ(result_spans(region.groups), "12 12 1 ") << "at the end of the list as in its middle";
  // Shortening the count is not enough: the box of a run has to shrink too when its last group
  // goes.
  for (const CHAR_RESULT* result : at(1)->starting_results) {
    EXPECT_LE(result->box.right, region.groups.back()->box.right) << "no box holds what is gone";
  }
}

TEST_F(GroupEditing, RemovesASpaceWithTheLastGroupOfAWord) {
  for (int side : {0, -1}) {
    SCOPED_TRACE(side);
    // Clears what the round before left behind, the groups before the outlines they refer to. In
    // the first round there is nothing to clear.
    group_list_clear(region.groups);
    delete_poly_list(region.children);
    free_wordgraph_nodes(region.graph_nodes);
    set_line("a_b_c");
    for (int i : {0, 2, 4}) {
      auto* node = new WORD_GRAPH_NODE;
      node->first_group = at(i);
      node->end_group = i < 4 ? at(i + 1) : nullptr;
      region.graph_nodes.append_at_end(node);
    }
    // The graph closes with a node that has no groups, so three words make four nodes.
    region.graph_nodes.append_at_end(new WORD_GRAPH_NODE);
    const CHAR_GROUP* space_before = at(1);
    const CHAR_GROUP* space_behind = at(3);
    // A word without groups cannot stay, and its two spaces must become one. With -1 the space
    // before it goes and the one behind is returned; with 0 it is the other way round, and the
    // next word is returned.
    const CHAR_GROUP* next = group_remove(at(2), region, side);
    EXPECT_EQ(region.groups.size(), 3u);
    EXPECT_EQ(at(1), side < 0 ? space_behind : space_before);
    EXPECT_EQ(next, side < 0 ? space_behind : at(2));
    EXPECT_EQ(region.graph_nodes.size(), 3u);
    // With -1 this node ended at the space that was removed, so its end has to be moved to the one
    // that stays.
    EXPECT_EQ(region.graph_nodes.front()->end_group, at(1));
  }
}

TEST_F(GroupEditing, RemovesTheLastWordWithTheSpaceBeforeIt) {
  set_line("a_b");
  for (int i : {0, 2}) {
    auto* node = new WORD_GRAPH_NODE;
    node->first_group = at(i);
    node->end_group = i == 0 ? at(1) : nullptr;
    region.graph_nodes.append_at_end(node);
  }
  region.graph_nodes.append_at_end(new WORD_GRAPH_NODE);
  // There is no space behind the last word, so the one before it goes although the side is 0.
  EXPECT_EQ(group_remove(at(2), region, 0), nullptr);
  EXPECT_EQ(region.groups.size(), 1u);
  EXPECT_EQ(region.graph_nodes.size(), 2u);
}

TEST_F(GroupEditing, MakesSpacesBetweenGroups) {
  set_line("ab");
  CHAR_GROUP* a = at(0);
  CHAR_GROUP* b = at(1);
  struct {
    int next_left;
    BreakKind kind;
    I2BOX box;
    std::u16string codes;
  } cases[] = {
      {15, BreakKind::real, {10, 0, 15, 20}, u"\x20"},    {15, BreakKind::thin, {10, 0, 15, 20}, u"\x20\x1F"},
      {7, BreakKind::thick, {7, 0, 10, 20}, u"\x20\x1F"}, {10, BreakKind::thick, {10, 0, 11, 20}, u"\x20\x1F"},
      {-3, BreakKind::real, {10, 0, 20, 20}, u"\x20"},
  };
  // The block before ends at column 10. A next block at 15 leaves 10 to 15, one at 7 overlaps and
  // gives 7 to 10, and one that touches still gets a column. At -3 it starts before the block
  // itself and is ignored, as if nothing followed.
  for (const auto& c : cases) {
    b->box.left = static_cast<int16_t>(c.next_left);
    CHAR_GROUP* space = group_make_from_code(*a, b, c.kind);
    EXPECT_EQ(space->box, c.box) << c.next_left;
    EXPECT_EQ(space->space_kind, c.kind);
    std::u16string codes;
    for (const CHOICE* choice : space->starting_results.front()->choices) codes += choice_text(*choice);
    // A real space offers one reading, while the other kinds also offer 0x1F in second place.
    EXPECT_EQ(codes, c.codes);
    // The space was never put into the region's list, so nobody else frees it.
    group_free(space);
  }
  // Once the line's rows are known, the space reaches from top to base and no longer over the rows
  // of the block.
  a->rows = {.base = 18, .second = 22, .mean = 8, .top = 2};
  CHAR_GROUP* last = group_make_from_code(*a, nullptr, BreakKind::real);
  EXPECT_EQ(last->box, I2BOX(10, 2, 20, 18));
  group_free(last);
}

TEST_F(GroupEditing, CopiesARunWithoutAnOutline) {
  set_line("abcd");
  span(0, 2);
  span(1, 4);
  // Without the second outline its group goes, and the span over it has nothing to say any more.
  span(0, 3);
  for (CHAR_RESULT* result : at(0)->starting_results) {
    result->choices.append_at_end(choice_new(choice_init_single(CHOICE_SOURCE::CSEL, 0, u'm')));
  }
  DLIST<CHAR_GROUP> copies;
  // The stop group is copied too: the first, third and fourth remain, which makes three.
  group_regroup_region({.first = at(0), .stop = at(3), .excluded = at(1)->outlines.front()}, region.groups, copies);
  EXPECT_EQ(copies.size(), 3u);
  // The run over the first three groups keeps its box up to column 40 but now counts two.
  EXPECT_EQ(copies.front()->starting_results.back()->box, I2BOX(0, 0, 40, 20));
  EXPECT_EQ(copies.front()->starting_results.back()->group_count, 2);
  group_list_clear(copies);
}

TEST_F(GroupEditing, FindsTheGroupsInsideAnOutline) {
  set_line("abcde");
  // Columns 14 to 42 hold the blocks at 15 and 30 entirely; the neighbours end at 10 and start at
  // 45.
  const auto frame = make_rectangle({14, -2, 42, 22});
  DLIST<CHAR_GROUP> inside;
  const CHAR_GROUP* b = at(1);
  const CHAR_GROUP* c = at(2);
  // Done first, so that no result runs from a group that is moved to one that stays.
  for (CHAR_GROUP* group : region.groups) result_list_clear(group->starting_results);
  OPEN_GROUPS groups(region.groups, {0, 0, 100, 20});
  groups_move_inside_outline(*frame, groups, inside);
  ASSERT_EQ(inside.size(), 2u);
  EXPECT_EQ(inside.front(), b);
  EXPECT_EQ(inside.back(), c);
  group_list_clear(inside);
}

TEST_F(GroupEditing, AMovedGroupKeepsTheResultsThatStayRuns) {
  struct Case {
    int group, pivot;
    std::string spans;
  };
  // Of the four groups' results, there is one over the first two, over the middle ones, over the last two and over all.
  for (const auto& [group, pivot, spans] :
       {Case{2, 1, "14 12 1 1 "}, Case{1, 3, "14 1 1 1 "}, Case{2, 0, "14 12 1 1 "}}) {
    group_list_clear(region.groups);
    set_line("xxxx");
    for (const auto& [first, end] : {std::pair(0, 2), std::pair(1, 3), std::pair(2, 4), std::pair(0, 4)})
      span(first, end);
    // Moving the third before the second parts the first two and the last two, but the middle pair
    // stays together and now starts at the moved group. Moving the second before the fourth gives
    // the same order, yet the middle run began with the moved group and is not kept. Moving the
    // third to the front leaves the first two side by side.
    group_move_before(at(group), at(0), at(3), at(pivot), region);
    EXPECT_EQ(result_spans(region.groups), spans) << group << " before " << pivot;
  }
}

TEST_F(GroupEditing, PartsAGroupBetweenItsOutlines) {
  set_line("abc");
  span(0, 3);
  group_join_result(result_make_span(at(0), at(2), region.groups, true), region.groups);
  CHAR_GROUP* joined = at(0);
  // Parting before the first outline would leave the group empty, so nothing is done.
  EXPECT_EQ(group_split_outline_list(joined, joined->outlines.front(), region.groups), nullptr);
  // The piece starts with the outline given, and both boxes are measured anew.
  const CHAR_GROUP* piece = group_split_outline_list(joined, joined->outlines.back(), region.groups);
  EXPECT_EQ(piece, at(1));
  EXPECT_EQ(piece->box, I2BOX(15, 0, 25, 20));
  EXPECT_EQ(joined->box, I2BOX(0, 0, 10, 20));
}

}  // namespace
}  // namespace tevk
