#include "engine/model/outlines/clump.h"

#include <gtest/gtest.h>

#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

TEST(ClumpTest, QuarterTurnsKeepAxesRunningRightAndDown) {
  struct {
    int kind;
    Turn turn;
    int turned_kind;
    bool ends_swap;
  } cases[] = {
      {5, Turn::Right, 6, false},  {5, Turn::Left, 6, true},  {6, Turn::Right, 5, true}, {6, Turn::Left, 5, false},
      {12, Turn::Right, 11, true}, {0, Turn::Right, 0, true}, {0, Turn::Left, 0, false}, {13, Turn::Left, 13, false},
  };
  const I2COORD page(300, 200);
  for (const auto& c : cases) {
    CLUMP clump;
    clump.kind = static_cast<ClumpKind>(c.kind);
    const F4COORD a(10, 20), b(50, 21);
    clump.end_a = a;
    clump.end_b = b;
    clump.rotate(c.turn, page);
    auto turned = [&](F4COORD p) { return c.turn == Turn::Right ? p.rotate_right(page) : p.rotate_left(page); };
    EXPECT_EQ(static_cast<int>(clump.kind), c.turned_kind) << c.kind;
    EXPECT_EQ(clump.end_a, turned(c.ends_swap ? b : a)) << c.kind;
    EXPECT_EQ(clump.end_b, turned(c.ends_swap ? a : b)) << c.kind;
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
  EXPECT_EQ(numbers, (std::vector{4, 3, 1, 2}));
  delete_clump_list(list);
}

TEST(ClumpTest, DeletingClumpsLeavesTheirMembersAlive) {
  auto outline = make_rectangle({0, 0, 3, 3});
  DLIST<CLUMP> list;
  for (int i = 0; i < 2; ++i) {
    CLUMP* clump = new CLUMP;
    clump->members.append_at_end(outline.get());
    list.append_at_end(clump);
  }
  delete_clump_list(list);
  EXPECT_TRUE(list.empty());
  EXPECT_EQ(outline->area, 9);
}

}  // namespace
}  // namespace tevk
