/*
 * Checks clumps, which have a kind, two end points and a list of member outlines. A quarter turn
 * must change the kind and keep the ends in reading direction, lists must stay sorted on
 * insertion, and deleting clumps must spare their members. The last test fixes the text form.
 */
#include "engine/model/outlines/clump.h"

#include <gtest/gtest.h>

#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

TEST(ClumpTest, QuarterTurnsKeepAxesRunningRightAndDown) {
  using enum ClumpKind;
  struct {
    ClumpKind kind;
    Turn turn;
    ClumpKind turned_kind;
    bool ends_swap;
  } cases[] = {
      {row, Turn::Right, column, false},
      {row, Turn::Left, column, true},
      {column, Turn::Right, row, true},
      {column, Turn::Left, row, false},
      {upright_leader, Turn::Right, leader, true},
      {none, Turn::Right, none, true},
      {none, Turn::Left, none, false},
  };
  const I2COORD page(300, 200);
  for (const auto& c : cases) {
    CLUMP clump;
    clump.kind = c.kind;
    const F4COORD a(10, 20), b(50, 21);
    clump.end_a = a;
    clump.end_b = b;
    clump.rotate(c.turn, page);
    auto turned = [&](F4COORD p) { return c.turn == Turn::Right ? p.rotate_right(page) : p.rotate_left(page); };
    EXPECT_EQ(clump.kind, c.turned_kind) << static_cast<int>(c.kind);
    EXPECT_EQ(clump.end_a, turned(c.ends_swap ? b : a)) << static_cast<int>(c.kind);
    EXPECT_EQ(clump.end_b, turned(c.ends_swap ? a : b)) << static_cast<int>(c.kind);
  }
}

TEST(ClumpTest, ListsStayOrderedWithTheNewestBeforeItsEquals) {
  DLIST<CLUMP> list;
  int number = 0;
  for (F4COORD end : {F4COORD(2, 1), F4COORD(1, 2), F4COORD(2, 1), F4COORD(1, 1)}) {
    CLUMP* clump = new CLUMP;
    clump->end_a = end;
    clump->unit_count = ++number;
    clump_insert_by_key1(clump, list);
  }
  std::vector<int> numbers;
  for (const CLUMP* clump : list) numbers.push_back(clump->unit_count);
  // Ends are ordered by y, then by x: (1, 1), both (2, 1), then (1, 2). Of the equal ones number 3
  // comes before number 1.
  EXPECT_EQ(numbers, (std::vector{4, 3, 1, 2}));
  delete_clump_list(list);
}

TEST(ClumpTest, DeletingClumpsLeavesTheirMembersAlive) {
  auto outline = make_rectangle({0, 0, 3, 3});
  DLIST<CLUMP> list;
  for (int i = 0; i < 2; ++i) {
    CLUMP* clump = new CLUMP;
    // Both clumps refer to one outline that the unique_ptr owns, so freeing members with a clump
    // would delete it repeatedly.
    clump->members.append_at_end(outline.get());
    list.append_at_end(clump);
  }
  delete_clump_list(list);
  EXPECT_TRUE(list.empty());
  EXPECT_EQ(outline->area, 9);
}

TEST(ClumpTest, IsToldInALine) {
  CLUMP clump;
  clump.end_a = {1, 2};
  clump.end_b = {10, 2.5};
  clump.thickness = 0.25;
  clump.length = 9;
  clump.start_done = true;
  // Positions and thickness are told in eighths, with the offset added to positions: 8 * 1 + 100 =
  // 108, 8 * 2 - 5 = 11, and 8 * 0.25 = 2. The length stays 9.
  EXPECT_EQ(clump_debug_text(clump, {100, -5}), "Line (108,11->180,15/2) dse=010, l=9/0, min=0, d=0, h=0");
}

}  // namespace
}  // namespace tevk
