/*
 * Checks the first result of a group and the marks it gets from a classifier's choices. Without a
 * classifier find_clumps must still leave one result per group, and a repeated call adds no
 * second.
 */
#include "engine/decomp/groups/first_classification.h"

#include <gtest/gtest.h>

#include <vector>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

TEST(FirstClassificationTest, GroupsGetASingleResultWithoutAClassifier) {
  TestGroups groups;
  const CHAR_GROUP& group = groups.add({10, 10, 20, 30});
  for (int i = 0; i < 2; ++i) find_clumps(groups.list, nullptr);
  ASSERT_EQ(group.starting_results.size(), 1u);
  EXPECT_EQ(group.starting_results.front()->group_count, 1);
  EXPECT_EQ(group.starting_results.front()->box, group.box);
}

// A distance of 2 still counts as good here and 3 does not. A good choice need not come first: 'p'
// at 2 sets descends behind 'o' at 1, and 'y' at 1 does so behind an 'o' at 3 that leaves
// shape_class at 0.
TEST(FirstClassificationTest, OnlyGoodChoicesMarkAGroup) {
  struct Choice {
    char16_t unit;
    int distance;
  };
  const struct {
    std::vector<Choice> choices;
    int shape_class;
    bool descends;
  } cases[] = {
      {{{u'a', 0}}, 1, false},
      {{{u'l', 0}}, 0, false},
      {{{u'o', 1}, {u'p', 2}}, 1, true},
      {{{u'o', 3}, {u'y', 1}}, 0, true},
      {{{u'o', 1}, {u'p', 3}}, 1, false},
      {{}, 0, false},
  };
  for (const auto& [choices, shape_class, descends] : cases) {
    TestGroups groups;
    CHAR_GROUP& group = groups.add({10, 10, 20, 30});
    group.shape_class = 0;
    SLIST<CHOICE> list;
    for (const auto& [unit, distance] : choices) {
      list.append_at_end(choice_new(choice_init_single(CHOICE_SOURCE::CSEL, distance, unit)));
    }
    mark_by_choices(group, list);
    EXPECT_EQ(group.shape_class, shape_class);
    EXPECT_EQ(group.flags.has(GroupFlag::descends), descends);
    // mark_by_choices leaves the list to its caller, who has to clear it.
    choice_list_clear(list);
  }
}

}  // namespace
}  // namespace tevk
