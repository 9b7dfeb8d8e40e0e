/*
 * Leads the groups of a word to a given text, keeping to readings that exist and regrouping only
 * what nobody has read. A test adds its groups from left to right and closes them with end_word
 * before the first search, because the space made there is the end of the span. The classifier is
 * needed only for groups without choices, and the result tells whether the text was found, whether
 * groups changed and where the word begins.
 */
#include "engine/recog/search/pinned_search.h"

#include <gtest/gtest.h>

#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "engine/recog/classifier_set.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

/// Lone strokes read as 'i'; strokes with a speck beside them aren't read.
void read_strokes(const ClassifierInput& input, SLIST<CHOICE>& choices) {
  // A stroke with its speck is 8 wide and a speck alone 2, so both are rejected; only a stroke cut
  // free has exactly 4.
  const char16_t code = input.result.box.width() == 4 ? u'i' : kRejectCode;
  choice_list_insert(choice_new(choice_init_single(CHOICE_SOURCE::CSEL, 0, code)), choices);
}

class PinnedSearches : public testing::Test {
 protected:
  PinnedSearches() {
    class_mgr().plugin(CHOICE_SOURCE::CSEL) = {.open = [](const ClassifierSetup&) { return CHOICE_SOURCE::CSEL; },
                                               .classify = read_strokes};
    classifier_set_register_all({});
  }
  ~PinnedSearches() override {
    classifier_set_shutdown();
    class_mgr().plugin(CHOICE_SOURCE::CSEL) = {};
  }

  /// A stroke that reads as the code, or that nobody has read yet, with a speck beside it.
  void add_group(char16_t code) {
    CHAR_GROUP* group = group_init();
    ISLIST<POLY_STEP> outlines;
    outlines.append_at_end(make_rectangle({left_, 0, left_ + 4, 30}).release());
    if (code == kEmptyCode) outlines.append_at_end(make_rectangle({left_ + 6, 26, left_ + 8, 28}).release());
    for (POLY_STEP* outline : outlines) region_.add_child(outline);
    group_move_outline_boxes(*group, outlines);
    group_set_line_metrics(*group, {.base = 30, .second = 40, .mean = 10, .top = 0});
    if (CHAR_GROUP* previous = region_.groups.back()) result_set_end(*previous->starting_results.front(), group);
    region_.groups.append_at_end(group);
    CHAR_RESULT* result = group_add_result(group, nullptr);
    // A group that gets no choice here counts as not read yet.
    if (code != kEmptyCode) {
      choice_list_insert(choice_new(choice_init_from_score(code, CHOICE_SOURCE::RCOMB, 0)), result->choices);
    }
    // Leaves a gap of 4 even behind a group with a speck, which is 8 wide.
    left_ += 12;
  }
  // Needs at least one group, since the space is made from the last one and that group's result is
  // led to it.
  void end_word() {
    CHAR_GROUP* last = region_.groups.back();
    space_ = group_make_from_code(*last, nullptr, BreakKind::thick);
    region_.groups.append_at_end(space_);
    result_set_end(*last->starting_results.front(), space_);
  }
  PinnedReading search(std::u16string_view text) {
    return chop_span_to_text({region_, region_.groups.front(), space_}, text, 0);
  }
  std::string widths() const {
    std::string text;
    // The run stops before the space, so its width isn't listed.
    for (const CHAR_GROUP* group : GroupRun(region_.groups.front(), space_, region_.groups))
      text += std::to_string(group->box.width()) + ' ';
    return text;
  }

  POLY_REGN region_;
  CHAR_GROUP* space_ = nullptr;

 private:
  int left_ = 0;
};

TEST_F(PinnedSearches, FollowWhatIsReadAlready) {
  add_group(u'a');
  add_group(u'b');
  end_word();
  EXPECT_TRUE(search(u"ab").found);
  EXPECT_FALSE(search(u"ab").regrouped);
  // Nothing, too little, too much and the wrong order: the text has to match the whole word,
  // character by character.
  for (const std::u16string_view other : {u"", u"a", u"abc", u"ba"}) EXPECT_FALSE(search(other).found);
}

TEST_F(PinnedSearches, TakeSpecksOutOfWhatIsNotRead) {
  add_group(u'a');
  add_group(kEmptyCode);
  end_word();
  // 'a' fits, but the stroke can only read as 'i', so the search fails and must leave the groups
  // as they were.
  EXPECT_FALSE(search(u"ab").found);
  EXPECT_EQ(widths(), "4 8 ") << "as before";
  const PinnedReading reading = search(u"ai");
  EXPECT_TRUE(reading.found && reading.regrouped);
  EXPECT_EQ(reading.first, region_.groups.front());
  // The group of 8 has become the stroke of 4, read as 'i', and the speck of 2, which adds nothing
  // to the text.
  EXPECT_EQ(widths(), "4 4 2 ") << "the speck stands behind the word";
}

}  // namespace
}  // namespace tevk
