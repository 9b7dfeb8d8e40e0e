/*
 * Pins down how a classifier's distance turns into a cost and a cost band, and how votes on one
 * character are weighed against each other. The selector tests put votes into a result and ask
 * whether two choices agree or whether the adaptive matcher decides. The agreement tests reduce
 * such votes to opinions about one reading and check them as text, as single fields and as a
 * number. Order matters within a test, since later steps build on votes that earlier ones added.
 */
#include "engine/recog/choices/choice_costs.h"

#include <gtest/gtest.h>

#include "engine/recog/choices/agreement.h"
#include "engine/recog/choices/choice_selectors.h"
#include "tests/engine/model/groups/read_line.h"
#include "tests/engine/recog/voted_result.h"

namespace tevk {
namespace {

using enum CHOICE_SOURCE;

TEST(ChoiceCosts, FallWithTheDistance) {
  // The rows sit on both sides of the bends at 10, 20, 40 and 70, where a step of distance begins
  // to cost 3, 10, 100 and 1000 instead of 1. So 19 gives -10 - 9 * 3 = -37, and 124 gives -3240 -
  // 54 * 1000 = -57240.
  for (auto [distance, cost] : {std::pair(9, -9),
                                {10, -10},
                                {19, -37},
                                {20, -40},
                                {39, -230},
                                {40, -240},
                                {69, -3140},
                                {70, -3240},
                                {124, -57240},
                                {125, kNoCost}}) {
    EXPECT_EQ(choice_cost(choice_init_single(PCC, distance, u'a')), cost) << distance;
  }
  // These sources need not share the curve of PCC. Their costs must start at or below 0, may not
  // rise with the distance and must end at kNoCost.
  for (CHOICE_SOURCE source : {CSEL, SISITS, FWX, STPM, AMM}) {
    int last = 0;
    for (int distance = 0; distance <= 125; ++distance) {
      const int cost = choice_cost(choice_init_single(source, distance, u'a'));
      EXPECT_LE(cost, last) << distance;
      last = cost;
    }
    EXPECT_EQ(last, kNoCost) << "the classifier has no opinion";
  }
  EXPECT_EQ(choice_cost(choice_init_from_score(u'a', RCOMB, -120)), -120);
}

TEST(ChoiceCosts, HaveBands) {
  for (auto [cost, band] :
       {std::pair(0, 0), {-2500, 0}, {-2501, 1}, {-5000, 1}, {-40000, 4}, {-40001, 5}, {kNoCost, 5}}) {
    EXPECT_EQ(cost_band(cost), band) << cost;
  }
}

TEST(ChoiceSelectors, TakeLookAlikesForAgreement) {
  // Both orders are asked, so agreement has to be symmetric. Look-alikes count for single
  // characters: O agrees with 0, but OO does not agree with 00.
  for (auto [a, b, agree] : {std::tuple(u"O", u"0", true),
                             {u"o", u"0", false},
                             {u"l", u"1", true},
                             {u"i", u"\u00A1", true},
                             {u"i", u"l", false},
                             {u"\u000F", u"\u000D", true},
                             {u"\u000D", u"\u0002", false},
                             {u"rn", u"rn", true},
                             {u"OO", u"00", false}}) {
    const CHOICE first = choice_init_codes(CSEL, 0, a);
    const CHOICE second = choice_init_codes(FWX, 0, b);
    EXPECT_EQ(choices_agree(&first, &second), agree);
    EXPECT_EQ(choices_agree(&second, &first), agree);
  }
  EXPECT_FALSE(choices_agree(nullptr, nullptr));
}

TEST(ChoiceSelectors, LetTheAdaptiveMatcherDecide) {
  CHAR_RESULT& result = *result_init();
  EXPECT_FALSE(amm_is_decisive(result)) << "it says nothing";
  result.adaptive_choice = add_vote(result, {AMM, u"e", 0, 10});
  EXPECT_TRUE(amm_is_decisive(result)) << "nobody else speaks";

  result.current_choice = add_vote(result, {CSEL, u"c"});
  // The adaptive vote was given 10, and a rival must be more than five times as far away: 50 is
  // not enough, 51 is. At 125 the rival has no usable distance, which decides nothing.
  for (auto [AMA, decisive] : {std::pair(50, false), {51, true}, {125, false}}) {
    result.current_choice->AMA = static_cast<int8_t>(AMA);
    EXPECT_EQ(amm_is_decisive(result), decisive) << AMA;
  }
  add_vote(result, {PCC, u"e", 1});
  EXPECT_TRUE(amm_is_decisive(result)) << "another classifier confirms it";
}

TEST(Agreement, TellsHowEachClassifierStandsToAReading) {
  ReadLine line(u"a");
  CHAR_RESULT& result = line.result(0);
  set_votes(result, {{CSEL, u"e"}, {PCC, u"e"}, {FWX, u"e"}, {FWX, u"c", 1, 20}});
  const CHOICE e = choice_init_single(SYSTEM, 0, u'e');
  const CHOICE c = choice_init_single(SYSTEM, 0, u'c');
  constexpr int kDoubts = kCostBands * kCostBands;
  constexpr int kSizes = 10 * 10;
  constexpr int kOrigins = 3;
  // The integer division drops whatever the key holds below kSizes, so that part stays unchecked.
  EXPECT_EQ(reading_key(classifier_agreement(e, result), result, 2).number() / kSizes, 375 * kOrigins * kDoubts * 4);
  EXPECT_EQ(reading_key(classifier_agreement(e, result), result, 1).number() / kSizes, 9 * kOrigins * kDoubts);
  EXPECT_GT(classifier_agreement(c, result).fwx_doubt, 0);
  EXPECT_EQ(agreement_text(e, result), "AMM=None, PCC=OK R1, FWX=OK R1, CSEL=OK R1");
  EXPECT_EQ(agreement_text(c, result), "AMM=None, PCC=Disagree, FWX=OK R2+, CSEL=Disagree");

  // While PCC reads e like CSEL, FWX counts as 1 even if it voted c. Once PCC reads c, the vote of
  // FWX itself matters.
  for (const auto& [pcc, fwx, opinion] : {std::tuple(u"e", u"", 1), {u"e", u"c", 1}, {u"c", u"", 3}, {u"c", u"e", 1}}) {
    set_votes(result, {{CSEL, u"e"}, {PCC, pcc}});
    if (*fwx) add_vote(result, {FWX, fwx});
    EXPECT_EQ(classifier_agreement(e, result).fwx, opinion) << "the costs were counted without PCC";
  }

  set_votes(result, {{CSEL, u"\u000F"}, {PCC, u"\u000F"}, {AMM, u"o", 0, 4}});
  EXPECT_EQ(agreement_text(e, result), "AMM=Disagree, PCC=Rej, FWX=None, CSEL=Rej");
  result.adaptive_choice = result.choices.back();
  // 21 is just over 5 * 4, the distance given to the AMM vote above, which turns its disagreement
  // into a reject.
  add_vote(result, {FWX, u"e"})->AMA = 21;
  EXPECT_EQ(agreement_text(e, result), "AMM=Rej, PCC=Rej, FWX=OK R1, CSEL=Rej") << "five times as far from it";

  const CHOICE zero = choice_init_single(SYSTEM, 0, u'0');
  CHOICE* vote = add_vote(result, {FWX, u"0"});
  vote->AMA = 125;
  EXPECT_EQ(agreement_text(zero, result), "AMM=None, PCC=Rej, FWX=OK R1, CSEL=Rej") << "no 0 was learnt yet";
  vote->AMA = 5;
  EXPECT_EQ(agreement_text(zero, result), "AMM=Disagree, PCC=Rej, FWX=OK R1, CSEL=Rej");
}

TEST(Agreement, LetsFwxSpeakForCselWhereThatHasNoCode) {
  ReadLine line(u"a");
  CHAR_RESULT& result = line.result(0);
  for (const auto& [letter, csel] : {std::pair(u'є', 1), {u'ж', 3}, {u'і', 3}}) {
    // The letter has no terminator behind it, so its length is passed along. CSEL reads e in all
    // three rows, yet only є gets its agreement.
    set_votes(result, {{CSEL, u"e"}, {FWX, {&letter, 1}}});
    EXPECT_EQ(classifier_agreement(choice_init_single(SYSTEM, 0, letter), result).csel, csel) << int{letter};
  }
}

}  // namespace
}  // namespace tevk
