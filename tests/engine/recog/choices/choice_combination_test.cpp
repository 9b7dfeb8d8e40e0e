/*
 * Checks how the votes of several classifiers on one character become scored choices. Votes are
 * set by hand on a result; combine_result_choices makes one scored choice of those that agree, and
 * resolve_confusable_choices then settles between characters that look alike, partly by their
 * drawn shape. Tests that depend on the shape therefore set a line in a real font, while the
 * others use a plain ReadLine. scored_texts lists the scored choices in order, each with a space
 * behind it.
 */
#include "engine/recog/choices/choice_combination.h"

#include <gtest/gtest.h>

#include "engine/model/groups/group_editing.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/choices/confusable_choices.h"
#include "engine/recog/choices/context_keys.h"
#include "engine/recog/recog_context.h"
#include "tests/engine/model/groups/set_line.h"
#include "tests/engine/recog/voted_result.h"

namespace tevk {
namespace {

using enum CHOICE_SOURCE;

class ChoiceCombination : public testing::Test {
 protected:
  // The order matters, since the second call works on the choices that the first one makes. No
  // word is passed to it here.
  void combine() {
    combine_result_choices(result, 0, result_kind_class(result, line.groups), line);
    resolve_confusable_choices(result, nullptr, 0, line);
  }
  ReadLine line{u"abc"};
  // Refers into line, so line has to be declared before it.
  CHAR_RESULT& result = line.result(1);
};

TEST_F(ChoiceCombination, MakesOneChoiceOfEachReading) {
  set_votes(result, {{CSEL, u"e"}, {FWX, u"e"}, {FWX, u"c", 1, 9}, {CSEL, u"o", 1, 30}});
  // The second round must change nothing: four votes and three scored choices make seven, so old
  // scored choices are replaced and not added to.
  for (int times = 0; times < 2; ++times) {
    combine();
    EXPECT_EQ(scored_texts(result), u"e c o ");
    EXPECT_EQ(result.choices.size(), 7U);
  }
}

TEST_F(ChoiceCombination, PassesOverRejectedVotes) {
  set_votes(result, {{CSEL, u"e"}, {FWX, u"c", 1, 30}});
  // The last vote is the one for c. While nothing else speaks for c, it gets no scored choice.
  result.choices.back()->flags.set(ChoiceFlag::rejected);
  combine();
  EXPECT_EQ(scored_texts(result), u"e ");
  add_vote(result, {PCC, u"c", 2, 69});
  combine();
  EXPECT_EQ(scored_texts(result), u"e c ") << "another classifier stands by it";
}

TEST_F(ChoiceCombination, KeepsTheChoicesOfHeldResults) {
  set_votes(result, {{AMM, u"e"}});
  // No vote stands behind this x. It is still there after combining because its group is held.
  choice_list_insert(choice_new(choice_init_from_score(u'x', RCOMB, -500)), result.choices);
  line.group(1).flags.set(GroupFlag::held);
  combine();
  EXPECT_EQ(scored_texts(result), u"e x ");
  EXPECT_EQ(result.choices.front()->source, RCOMBA);
}

TEST_F(ChoiceCombination, ScoresAWordAnewWhereVotesHaveChanged) {
  line.group(1).flags.set(GroupFlag::held);
  set_votes(result, {{AMM, u"e"}});
  prune_line_words(line.word(0), line);
  // Pruning again without new votes must leave the choices as they are.
  prune_line_words(line.word(0), line);
  EXPECT_EQ(scored_texts(result), u"e ");
  add_vote(result, {FWX, u"c", 0, 9});
  // Tells the next pruning that the votes have changed, although the group is held.
  result.flags.set(ResultFlag::recombine);
  prune_line_words(line.word(0), line);
  EXPECT_EQ(scored_texts(result), u"e c ");
}

TEST_F(ChoiceCombination, KeepsOneDigit) {
  // 0 and 8 are both digits, so the weaker one goes. B is a letter and stays, and the flag records
  // that a digit was removed.
  set_votes(result, {{CSEL, u"0"}, {FWX, u"8", 1}, {FWX, u"B", 2}});
  combine();
  EXPECT_EQ(scored_texts(result), u"0 B ");
  EXPECT_TRUE(result.flags.has(ResultFlag::digits_removed));
}

TEST_F(ChoiceCombination, DropsTheMarkThatMostClassifiersMiss) {
  line.group(1).rows = {};  // its shape says nothing
  // The comma has both classifiers behind it, and the full stop is only a further reading of one
  // of them. In the second set each mark has one classifier, so both stay.
  set_votes(result, {{CSEL, u","}, {FWX, u","}, {FWX, u".", 1}});
  combine();
  EXPECT_EQ(scored_texts(result), u", ");
  set_votes(result, {{CSEL, u","}, {FWX, u"."}});
  combine();
  EXPECT_EQ(scored_texts(result), u", . ");
}

TEST_F(ChoiceCombination, AddsWhatIsOftenMissed) {
  // The votes themselves are not combined here, so the scored texts show just what was added: g
  // for q and y for v.
  set_votes(result, {{CSEL, u"q"}, {FWX, u"q", 0, 3}, {FWX, u"v", 1, 7}});
  EXPECT_TRUE(add_confusable_alternatives(result, 0, line));
  EXPECT_EQ(scored_texts(result), u"g y ");
  EXPECT_FALSE(add_confusable_alternatives(result, 0, line)) << "they are there";
}

TEST(ConfusableChoices, TellTallLettersByTheirSerifs) {
  SetLine line(liberation("Serif-Regular"), u"IlI");
  for (auto [place, first] : {std::pair(0, u'I'), {1, u'l'}}) {
    CHAR_RESULT& result = line.result(place);
    set_votes(result, {{CSEL, u"1"}, {CSEL, u"l"}, {CSEL, u"I"}});
    combine_result_choices(result, 0, 3, line);
    resolve_confusable_choices(result, &line.word(0), 0, line);
    EXPECT_NE(scored_texts(result).find(first), std::u16string::npos);
    EXPECT_EQ(result.choices.front()->codes[0] == u'I', first == u'I');
  }
}

TEST(ConfusableChoices, TellMarksByTheirTails) {
  for (const char* font : {"Serif-Regular", "Sans-Bold"}) {
    SetLine line(liberation(font), u"n.n,");
    for (auto [place, mark] : {std::pair(1, u". "), {3, u", "}}) {
      CHAR_RESULT& result = line.result(place);
      // The third vote goes against the mark that is set: at place 1 the comma has two votes to
      // one. The shape must outweigh them.
      set_votes(result, {{CSEL, u","}, {CSEL, u"."}, {FWX, place == 1 ? u"," : u"."}});
      combine_result_choices(result, 0, 3, line);
      resolve_confusable_choices(result, &line.word(0), 0, line);
      EXPECT_EQ(scored_texts(result), mark) << font;
    }
  }
}

TEST(ConfusableChoices, ReadNoFullStopAsPartOfALetter) {
  SetLine line(liberation("Sans-Regular"), u"Ti.On");
  const auto cost_over = [&line](int first, int end) {
    // The span covers the groups from first up to but not including end: 2 to 4 is the full stop
    // with the O, 1 to 3 the i with the full stop, and 0 to 2 the T with the i.
    CHAR_RESULT& result = *result_make_span(&line.group(first), &line.group(end), line.groups, false);
    // The votes are the same for every span, so a difference in cost comes from the groups that it
    // covers.
    set_votes(result, {{CSEL, u"O"}, {FWX, u"O"}});
    combine_result_choices(result, 0, 3, line);
    resolve_confusable_choices(result, nullptr, 0, line);
    return result.choices.front()->CLP;
  };
  EXPECT_EQ(cost_over(2, 4), stored_cost(kNoCost)) << "in front of it";
  EXPECT_EQ(cost_over(1, 3), stored_cost(kNoCost)) << "behind it";
  EXPECT_GT(cost_over(0, 2), stored_cost(kNoCost)) << "the dot of an i";
}

TEST(ConfusableChoices, LeaveTheBarOfAPolishT) {
  SetLine line(liberation("Serif-Regular"), u"ata");
  CHAR_RESULT& result = line.result(1);
  set_votes(result, {{CSEL, u"t"}, {FWX, u"t"}});
  combine_result_choices(result, 0, 3, line);
  // The language is shared by the whole process, so it is put back below; otherwise later tests
  // would run with it.
  recog_context().current_language = 16;
  resolve_confusable_choices(result, &line.word(0), 0, line);
  recog_context().current_language = kNoLanguage;
  EXPECT_EQ(scored_texts(result), u"t ");
}

TEST(ContextKeys, SeeGapsOnlyWithinTheWord) {
  ReadLine line(u"ab c");
  // Set by hand, so that the gaps are measured against known sizes.
  line.char_width = 20;
  line.kern = 10;
  auto gap_digit = [&](int place) {
    CHAR_RESULT& result = line.result(place);
    result.flags.set(ResultFlag::classified);
    // This digit tells of the gaps around a character: 0 for the a at the start of its word, 3 for
    // the c. The end of the line thus counts like a space.
    return context_keys(result, kOwnContext, line).before_next.key.digits[3];
  };
  EXPECT_EQ(gap_digit(0), 0);
  EXPECT_EQ(gap_digit(3), 3) << "alone between two spaces";
}

TEST(ContextKeys, LeaveTheThinStrokesOfAnAmpersandWhole) {
  ReadLine line(u"R&D");
  const auto cuts = [&](int place) {
    // Both characters get the same two cuts. The R keeps them, while for the ampersand they count
    // as none.
    line.result(place).strong_chops = 2;
    return width_surroundings(line.result(place), 0, line).cuts.value;
  };
  EXPECT_EQ(cuts(0), 2);
  EXPECT_EQ(cuts(1), 0);
}

}  // namespace
}  // namespace tevk
