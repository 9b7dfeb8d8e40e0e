/*
 * Builds a region of letters, full stops and specks from plain boxes and checks what the noise
 * pass takes out of it. Letters are added from left to right and linked through their results as a
 * recognised line would be; then either the dots are measured directly or the whole pass runs. The
 * tests look at the groups that stay, at their boxes and links, and at the region's list of noise
 * groups.
 */
#include "engine/recog/corrections/speck_removal.h"

#include <gtest/gtest.h>

#include "engine/blocking/noise/dot_measures.h"
#include "engine/blocking/noise/noise_limit.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

/// A line of recognised letters at 300 dpi; the baseline is row 100, lower-case letters are 20 high.
class SpeckTest : public testing::Test {
 protected:
  /// Each letter is made of these boxes, whose columns count from the end of the one before.
  CHAR_GROUP& add(char16_t code, std::vector<I2BOX> boxes) {
    CHAR_GROUP* group = group_init();
    ISLIST<POLY_STEP> outlines;
    for (I2BOX& box : boxes) {
      // Columns are relative, with a gap of 4: the first letter, from 0 to 16, lands on 104 to
      // 120, the next on 124 to 140.
      box.translate({end_ + 4, 0});
      outlines.append_at_end(&add_outline(region, box));
    }
    group_move_outline_boxes(*group, outlines);
    end_ = group->box.right;
    group->rows = {.base = 100, .second = 108, .mean = 80, .top = 70};
    CHAR_RESULT* result = result_init_span(group, nullptr, group->box, 1, 0);
    choice_list_insert(choice_new(choice_init_single(CHOICE_SOURCE::SYSTEM, 0, code)), result->choices);
    group->starting_results.append_at_end(result);
    // This comes before the append, while the back of the list is still the previous group.
    // Afterwards the new group would be found there and its result would end at itself.
    if (CHAR_GROUP* before = region.groups.back()) result_set_end(*before->starting_results.front(), group);
    region.groups.append_at_end(group);
    return *group;
  }
  void add_letters(int count) {
    for (int i = 0; i < count; ++i) add(u'o', {{0, 80, 16, 100}});
  }
  void remove_specks() {
    text.page.text_regions.append_at_end(&region);
    post_blocking_noise_pass(text.page.text_regions, text.page.tree);
  }

  TextPage text;
  POLY_REGN& region = add_region(text.root, TEXT_REGN, {0, 60, 2000, 120});

 private:
  int end_ = 100;
};

TEST_F(SpeckTest, DotsTellTheLargestSpeck) {
  struct {
    const char* name;
    int dot;     // area of the full stops
    int specks;  // of a pixel each
    float dot_area;
    int limit;
  } cases[] = {
      {"no dots", 0, 0, 4, 2},
      {"full stops", 7, 0, 7, 4},
      {"full stops among specks", 4, 5, 4, 3},
  };
  for (const auto& test : cases) {
    group_list_clear(region.groups);
    region.x_height = 10;
    for (int i = 0; i < 10; ++i) {
      add_letters(1);
      // A stop is one column wide and as many rows high as its area, so 7 gives rows 93 to 100.
      // Only the first four letters get one.
      if (test.dot > 0 && i < 4) add(u'.', {{0, 100 - test.dot, 1, 100}});
      // The specks follow the last letters: five of them come after letters 5 to 9, apart from the
      // stops after 0 to 3.
      if (i >= 10 - test.specks) add(u'\'', {{0, 70, 1, 71}});
    }
    const SpeckCounts specks = measure_region_dots(region);
    EXPECT_FLOAT_EQ(region.dot_area, test.dot_area) << test.name;
    // Four stops of 4 pixels keep the dot area at 4 in spite of five specks. That is also the
    // value without dots, but the limit is 3 instead of 2.
    EXPECT_EQ(find_noise_limit(region, specks).area, test.limit) << test.name;
  }
}

TEST_F(SpeckTest, SpecksLeaveTheirLetters) {
  region.x_height = 20;  // dots of 16 pixels
  add_letters(20);
  // The speck of 2 by 1 pixels lies above the c and raises the top of its group to 74, so the top
  // has to come back to 80 when the speck goes.
  CHAR_GROUP& letter = add(u'c', {{0, 80, 16, 100}, {6, 74, 8, 75}});
  add_letters(1);
  remove_specks();
  EXPECT_EQ(letter.outlines.size(), 1u);
  EXPECT_EQ(letter.box.top, 80);
  // The result has a box of its own, which must shrink along with the group's.
  EXPECT_EQ(letter.starting_results.front()->box, letter.box);
  ASSERT_EQ(region.noise_groups.size(), 1u);
  EXPECT_EQ(region.noise_groups.front()->box.height(), 1);
}

TEST_F(SpeckTest, SpecksMayBeToldByTheSidesOfDots) {
  goes_by_dot_size = 1;
  add_letters(4);
  for (int i = 0; i < 3; ++i) {
    // These stops are 4 by 4 pixels, which is where the dot size of 4 comes from.
    add(u'.', {{-2, 96, 2, 100}});
    add_letters(1);
  }
  // Of the two marks above the c, the one of 2 by 2 goes and the one of 3 by 6 stays, so two
  // outlines are left.
  const CHAR_GROUP& letter = add(u'c', {{0, 80, 16, 100}, {6, 74, 8, 76}, {6, 64, 9, 70}});
  add(u'\'', {{0, 70, 1, 71}});
  remove_specks();
  // The switch is global, so it is put back before the checks.
  goes_by_dot_size = 0;
  EXPECT_FLOAT_EQ(region.dot_size, 4);
  EXPECT_EQ(letter.outlines.size(), 2u);
  EXPECT_EQ(region.groups.back(), &letter);
  EXPECT_EQ(region.noise_groups.size(), 2u);
}

TEST_F(SpeckTest, GroupsOfSpecksGo) {
  region.x_height = 20;
  add_letters(20);
  // This letter's result ends at the speck's group once that is added. When the group goes, the
  // end must move on to the next letter, or it would point to a group that is no longer in the
  // line.
  const CHAR_RESULT& before = *region.groups.back()->starting_results.front();
  add(u'.', {{0, 95, 2, 96}});
  add_letters(1);
  remove_specks();
  EXPECT_EQ(region.groups.size(), 21u);
  EXPECT_EQ(before.end_group, region.groups.back());
}

TEST_F(SpeckTest, ARegionOfSpecksGoesUnlessItIsSurelyText) {
  // The undecided round has to be last, because it takes the region out of the page's tree.
  for (Hint hint : {Hint::yes, Hint::undecided}) {
    region.set_text_hint(hint);
    region.x_height = 20;
    add(u'.', {{0, 95, 2, 96}});
    remove_specks();
    EXPECT_EQ(text.page.text_regions.empty(), hint != Hint::yes);
    text.page.text_regions.shallow_clear();
  }
  EXPECT_TRUE(text.root.children.empty());
}

}  // namespace
}  // namespace tevk
