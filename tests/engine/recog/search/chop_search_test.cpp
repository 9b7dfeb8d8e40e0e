/*
 * Cuts and joins the groups of a span until they read as a wanted text, and checks both the answer
 * and the grouping left behind. A classifier that looks only at widths is registered for each
 * test, so the shapes passed to add_group decide what can be read. Searches within a test share
 * the region, and each starts from the groups that the one before has left.
 */
#include "engine/recog/search/chop_search.h"

#include <gtest/gtest.h>

#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "engine/recog/classifier_set.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

/// Strokes read as 'i', blocks as 'o', and whatever is wider as 'm'.
void read_by_width(const ClassifierInput& input, SLIST<CHOICE>& choices) {
  const int width = input.result.box.width();
  // A stroke of 4 gives 'i', two strokes with their gap 4 + 4 + 4 = 12 give 'o' like a block of
  // 20, and a block with a stroke, 28, gives 'm'.
  const char16_t code = width < 10 ? u'i' : width < 25 ? u'o' : u'm';
  choice_list_insert(choice_new(choice_init_single(CHOICE_SOURCE::CSEL, 0, code)), choices);
}

/// Groups of strokes, 4 wide, and blocks, 20 wide, which stand 4 apart.
class ChopSearches : public testing::Test {
 protected:
  ChopSearches() {
    CLASSIFIER_SET& set = class_mgr();
    set.plugin(CHOICE_SOURCE::CSEL) = {.open = [](const ClassifierSetup&) { return CHOICE_SOURCE::CSEL; },
                                       .classify = read_by_width};
    classifier_set_register_all({});
  }
  ~ChopSearches() override {
    classifier_set_shutdown();
    class_mgr().plugin(CHOICE_SOURCE::CSEL) = {};
  }

  void add_group(std::string_view shapes) {
    ISLIST<POLY_STEP> outlines;
    for (const char shape : shapes) {
      const int width = shape == 'i' ? 4 : 20;
      POLY_STEP* outline = make_rectangle({left_, 0, left_ + width, 30}).release();
      region_.add_child(outline);
      outlines.append_at_end(outline);
      left_ += width + 4;
    }
    CHAR_GROUP* group = group_init();
    group_move_outline_boxes(*group, outlines);
    // Has to come before the append, after which back() would be the new group itself.
    if (CHAR_GROUP* previous = region_.groups.back()) result_set_end(*previous->starting_results.front(), group);
    region_.groups.append_at_end(group);
    group_add_result(group, nullptr);
  }
  bool search(std::u16string_view text) { return search_chops_in_span({region_, region_.groups.front()}, text, 0); }
  /// The widths of the groups, and the numbers of groups that results from each of them span.
  std::string groups() const {
    std::string text;
    for (const CHAR_GROUP* group : region_.groups) {
      text += std::to_string(group->box.width()) + ":";
      for (const CHAR_RESULT* result : group->starting_results) text += std::to_string(result->group_count);
      text += ' ';
    }
    return text;
  }

  POLY_REGN region_;

 private:
  int left_ = 0;
};

TEST_F(ChopSearches, CutAndJoinUntilTheTextIsThere) {
  add_group("oii");
  EXPECT_FALSE(search(u"mm"));
  EXPECT_EQ(groups(), "36:1 ") << "as before";
  EXPECT_TRUE(search(u"m"));
  EXPECT_TRUE(search(u"oii"));
  // The group of 36 is cut into 20, 4 and 4. Its old result remains as one that spans three
  // groups, hence "13" at the first.
  EXPECT_EQ(groups(), "20:13 4:1 4:1 ");
  EXPECT_TRUE(search(u"oo")) << "the strokes together are as wide as a block";
  EXPECT_EQ(groups(), "20:13 4:12 4:1 ");
}

TEST_F(ChopSearches, GoOverSeveralGroups) {
  add_group("oi");
  add_group("i");
  // The second 'o' needs the last stroke of the first group and the stroke of the second: the one
  // group is cut, and a join crosses the old border.
  EXPECT_TRUE(search(u"oo"));
  // The second 'o' uses up both strokes, which leaves nothing for an 'i'.
  EXPECT_FALSE(search(u"ooi"));
  EXPECT_FALSE(search(u""));
}

}  // namespace
}  // namespace tevk
