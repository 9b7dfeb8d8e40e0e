/*
 * Grades the characters of a read line by their costs and checks which get marked for cutting or
 * joining. The fixture keeps a line of four letters and one reading over it; the entries point at
 * the results of that line, so a cost or flag that a test sets there shows in the next grading.
 * marks() turns the flags into a string that can be compared at once.
 */
#include "engine/recog/words/word_grades.h"

#include <gtest/gtest.h>

#include "engine/recog/choices/context_keys.h"
#include "engine/recog/recog_context.h"
#include "engine/recog/words/word_repairs.h"
#include "tests/engine/model/groups/read_line.h"
#include "tests/engine/recog/voted_result.h"

namespace tevk {
namespace {

using enum CHOICE_SOURCE;

class WordGrades : public testing::Test {
 protected:
  WordGrades() { recog_context().model_loaded = true; }
  ~WordGrades() override { recog_context().model_loaded = false; }

  /// A letter for each: S to be cut, J to be joined, B both, - neither.
  std::string marks() {
    std::string marks;
    for (const WORD_ENTRY& entry : reading().entries) {
      const bool split = entry.result->flags.has(ResultFlag::split_mark);
      const bool join = entry.result->flags.has(ResultFlag::join_mark);
      marks += split ? join ? 'B' : 'S' : join ? 'J' : '-';
    }
    return marks;
  }
  // The entries are built at the first call and kept, so marks set in one step last into the next
  // unless something clears them.
  const WORD_CHOICE& reading() {
    if (reading_.entries.empty()) word_set_entries(reading_, entries_of(line, 0, 4));
    return reading_;
  }
  void set_context(int place, int cost, int second_cost) {
    line.result(place).context_cost = cost;
    line.result(place).second_context_cost = second_cost;
  }

  ReadLine line{u"abcd"};

 private:
  WORD_CHOICE reading_;
};

TEST_F(WordGrades, FollowTheCost) {
  CHAR_RESULT& result = line.result(0);
  // A row holds a cost, a level, the expected grade and the one expected for a held result. The
  // level changes the scale: -110 gives 2 at level 0, while -200 gives 1 at level 3. Holding a
  // result lowers its grade or leaves it, as -1010 at level 9 falls from 3 to 1.
  for (auto [cost, level, grade, held_grade] : {std::tuple(-50, 0, 0, 0),
                                                {-60, 0, 1, 0},
                                                {-110, 0, 2, 1},
                                                {-10010, 1, 3, 2},
                                                {-5010, 2, 3, 2},
                                                {-200, 3, 1, 1},
                                                {-900, 9, 1, 1},
                                                {-1010, 9, 3, 1}}) {
    const CHOICE choice = choice_init_from_score(u',', RCOMB, cost);
    result.flags.clear(ResultFlag::held);
    EXPECT_EQ(choice_grade(choice, level, result), grade) << cost;
    result.flags.set(ResultFlag::held);
    EXPECT_EQ(choice_grade(choice, level, result), held_grade) << cost;
  }
  // The held flag is still set from the last round of the loop, so these are grades of a held
  // result.
  EXPECT_EQ(choice_grade(choice_init_single(PCC, 0, u','), 0, result), 3) << "narrow, and by one classifier alone";
  EXPECT_EQ(choice_grade(choice_init_single(PCC, 0, u'a'), 0, result), 0);
  EXPECT_EQ(choice_grade(choice_init_from_score(kJoinCode, RCOMB, 0), 0, result), 3);
}

TEST_F(WordGrades, MarkWhatIsToBeRepaired) {
  for (int place = 0; place < 4; ++place) set_context(place, 0, 0);
  // Nothing to mark gives -1 and not 0.
  EXPECT_EQ(grade_word_entries(line.word(0), reading()), -1);

  set_context(0, -30000, 0);
  set_context(1, 0, -30000);
  EXPECT_EQ(grade_word_entries(line.word(0), reading()), 2);
  EXPECT_EQ(marks(), "SJ--");

  // The first is no longer doubtful, the last ones are marked for nothing.
  set_context(0, 0, 0);
  line.result(2).flags.set(ResultFlag::split_mark);
  EXPECT_EQ(verify_entry_grades(line.word(0), reading()), 1);
  EXPECT_EQ(marks(), "-J--");

  clear_entry_marks(reading());
  EXPECT_EQ(marks(), "----");
  // The costs of the last place are still 0, so its mark comes from the vote.
  add_vote(line.result(3), {CSEL, u"\u000D", 5});
  EXPECT_EQ(mark_junk_entries(line.word(0), reading()), 1);
  EXPECT_EQ(marks(), "---S") << "a classifier takes it for a part";
}

TEST_F(WordGrades, DoubtWhatIsNoSingleCharacter) {
  for (int i = 0; i < 4; ++i) set_context(i, -20000, -20000);
  EXPECT_FALSE(is_cut_doubtful(reading()));
  set_context(3, -30000, 0);
  EXPECT_TRUE(is_cut_doubtful(reading())) << "perhaps several";
  set_context(3, 0, -30000);
  EXPECT_TRUE(is_cut_doubtful(reading())) << "perhaps a part of one";
}

TEST_F(WordGrades, GiveWildcardsToTheLastBadOnes) {
  line.char_width = 10;
  for (int place = 0; place < 4; ++place) line.result(place).flags.set(ResultFlag::split_mark);
  // All four are marked, but the last character ends with three choices while the one before it
  // keeps a single one.
  EXPECT_EQ(add_wildcard_choices(reading(), line), 2);
  EXPECT_EQ(line.result(3).choices.size(), 3U);
  EXPECT_EQ(line.result(2).choices.size(), 1U);
}

}  // namespace
}  // namespace tevk
