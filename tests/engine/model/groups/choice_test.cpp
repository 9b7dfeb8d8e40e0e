/*
 * Checks single choices, the order in which lists keep them, and the store their records come
 * from. The helpers insert choices through the list functions, which find the place and mark
 * duplicates, and order() turns a list into a short text to compare. Choices with a score stand
 * before the others and are handled as a group of their own. Rank and score have to be set before
 * insertion; whoever changes a score later must have the list reordered.
 */
#include "engine/model/groups/choice.h"

#include <gtest/gtest.h>

#include "engine/model/groups/char_result.h"
#include "engine/model/page_records.h"

namespace tevk {
namespace {

using enum CHOICE_SOURCE;

/// Adds a choice ranked as given and returns it.
CHOICE* insert(SLIST<CHOICE>& list, int R, int D, CHOICE_SOURCE source, char16_t code) {
  CHOICE* choice = choice_new(choice_init_single(source, D, code));
  choice->R = static_cast<int8_t>(R);
  choice_list_insert(choice, list);
  return choice;
}
CHOICE* insert_scored(SLIST<CHOICE>& list, int score, char16_t code) {
  // The score is kept in tenths, so scores that differ by less than ten can become equal.
  CHOICE* choice = choice_new(choice_init_from_score(code, RCOMB, score));
  choice_list_insert(choice, list);
  return choice;
}

/// The codes in list order, duplicates in brackets.
std::u16string order(const SLIST<CHOICE>& list) {
  std::u16string text;
  for (const CHOICE* choice : list) {
    text += choice->flags.has(ChoiceFlag::duplicate) ? u"(" + choice_text(*choice) + u")" : choice_text(*choice);
  }
  return text;
}

TEST(Choice, KeepsWhatFits) {
  // The distance is held in 8 bits with a sign, and values beyond are moved to the nearest end.
  EXPECT_EQ(choice_init_single(FWX, 300, u'a').D, 127);
  EXPECT_EQ(choice_init_single(FWX, -300, u'a').D, -128);
  // Sixteen codes are given and fifteen kept.
  EXPECT_EQ(choice_text(choice_init_codes(FWX, 0, u"abcdefghijklmnop")), u"abcdefghijklmno");
  EXPECT_EQ(choice_init_from_score(u'a', RCOMB, 999).CLP, 99);
  // Division by ten cuts towards zero, so -15 gives -1. The last one would be -40000 and is held
  // at the lowest 16-bit value.
  EXPECT_EQ(choice_init_from_score(u'a', RCOMB, -15).CLP, -1);
  EXPECT_EQ(choice_init_from_score(u'a', RCOMB, -400000).CLP, -32768);

  CHOICE choice = choice_init_codes(FWX, 0, u"ffi");
  choice_set_code(choice, u'h');
  EXPECT_EQ(choice_text(choice), u"h");
  // The codes behind the new one are cleared as well, so nothing of the ligature is left.
  EXPECT_EQ(choice_code_at(choice, 1), 0);
}

TEST(Choice, TellsItselfToTheLog) {
  CHOICE plain = choice_init_single(FWX, 5, u'a');
  plain.R = 0;
  CHOICE marked = choice_init_codes(CSEL, -3, u"fi", 7);
  marked.AMA = 9;
  marked.flags.set(Flags(ChoiceFlag::duplicate) | ChoiceFlag::rejected);
  // Codes are written in hexadecimal; flags, AMA and t are left out when they are not set. A
  // scored choice shows its scores in place of distance and rank, multiplied by ten again: -123 is
  // kept as -12 and shown as -120.
  EXPECT_EQ(choice_dump(plain), u"a[61] D=5 R=0 C=FWX\n");
  EXPECT_EQ(choice_dump(marked), u"fi[66,69] Dup Rej D=-3 R=127 AMA=9 t=7 C=CSEL\n");
  EXPECT_EQ(choice_dump(choice_init_from_score(kRejectCode, RCOMB, -123)), u"<Reject>[f] CLP=-120 SLP=0 C=RCOMB\n");
  EXPECT_EQ(choice_short_text(CHOICE()), u"[N]");
  EXPECT_EQ(choice_short_text(choice_init_single(CSEL, 0, kJoinCode)), u"[J]");
}

TEST(ChoiceList, OrdersScoredOnesFirstThenByRankDistanceAndSource) {
  SLIST<CHOICE> list;
  insert(list, 0, 5, FWX, u'a');
  insert(list, 0, 5, FWX, u'b');
  insert(list, 0, 2, PCC, u'c');
  insert(list, -1, 9, PCC, u'd');
  insert(list, 0, 5, CSEL, u'e');
  insert_scored(list, 500, u'x');
  insert_scored(list, 500, u'y');
  insert_scored(list, 700, u'z');
  // Scores fall from z to x and y. Then d leads by rank and c by distance; among those with
  // distance 5, CSEL comes before FWX. Equal ones, such as x and y or a and b, keep the order of
  // insertion.
  EXPECT_EQ(order(list), u"zxydceab");

  // The misfit goes last in spite of the lowest distance, -5. Its rank is also still the 127 it
  // was made with.
  CHOICE* misfit = choice_new(choice_init_single(CSEL, -5, u'f'));
  misfit->flags.set(ChoiceFlag::misfit);
  choice_list_insert_by_fit(misfit, list);
  EXPECT_EQ(order(list), u"zxydceabf");
}

TEST(ChoiceList, MarksAllButTheFirstOfEqualCodes) {
  SLIST<CHOICE> list;
  insert(list, 1, 0, CSEL, u'a');
  insert(list, 2, 0, PCC, u'a');
  // This one ranks best but comes last, so the mark has to pass to an a that was the first until
  // now.
  insert(list, 0, 0, FWX, u'a');
  insert(list, 0, 0, FWX, u'b');
  EXPECT_EQ(order(list), u"ab(a)(a)");

  // Scored choices only count among themselves.
  CHOICE* best = insert_scored(list, 300, u'a');
  insert_scored(list, 200, u'a');
  EXPECT_EQ(order(list), u"a(a)ab(a)(a)");

  // Its score falls from 30 to 10, below the 20 of the other. The two change places, and the mark
  // moves with them, while the choices without scores stay as they were.
  best->CLP = 10;
  choice_list_reorder_scored(list);
  EXPECT_EQ(list.back()->source, PCC);
  EXPECT_EQ(best, list.next_of(list.front()));
  EXPECT_EQ(order(list), u"a(a)ab(a)(a)");
}

TEST(ChoiceList, RestoresTheOrderAfterScoresChanged) {
  SLIST<CHOICE> list;
  for (char16_t code : {u'a', u'b', u'c', u'd', u'e'}) insert_scored(list, 500, code);
  int score = 0;
  // Written straight into the records, so the list is out of order until it is sorted again below.
  for (CHOICE* choice : list) choice->CLP = static_cast<int16_t>(++score * 7 % 5);  // 2 4 1 3 0
  insert(list, 0, 0, CSEL, u'z');
  choice_list_reorder_scored(list);
  EXPECT_EQ(order(list), u"bdacez");
}

TEST(ChoiceList, RanksASourceByDistance) {
  CHAR_RESULT* result = result_init();
  SLIST<CHOICE>& list = result->choices;
  const CHOICE* best = insert(list, 127, 3, CSEL, u'a');
  insert(list, 127, 3, CSEL, u'b');
  CHOICE* dropped = insert(list, 127, 5, CSEL, u'l');
  insert(list, 127, 7, CSEL, u'c');
  // The same letter from another source with a smaller distance. When CSEL is ranked, its own l is
  // dropped in favour of this one.
  insert(list, 127, 1, PCC, u'l');
  result->adaptive_choice = dropped;
  choice_list_rank_source(list, *result, CSEL);

  EXPECT_EQ(order(list), u"labc");
  // The best choice of the ranked source becomes current, even though the one from PCC stands
  // first in the list.
  EXPECT_EQ(result->current_choice, best);
  // It pointed to the dropped choice, so it has to be cleared.
  EXPECT_EQ(result->adaptive_choice, nullptr);
  std::vector<int> ranks;
  for (const CHOICE* choice : list) {
    if (choice->source == CSEL) ranks.push_back(choice->R);
  }
  // Equal distances share a rank: 3 and 3 give 0, and 7 gives 1. The dropped distance of 5 leaves
  // no gap.
  EXPECT_EQ(ranks, (std::vector{0, 0, 1}));
}

TEST(PageRecords, FreedOnesCanStillBeRead) {
  PageRecords records;
  // Has to exist before the records are made, so that they are taken from this store and counted
  // in it.
  PageInWork work(records);
  CHAR_RESULT* result = result_init();
  CHOICE* choice = insert(result->choices, 0, 0, CSEL, u'a');
  result->current_choice = choice;
  for (int i = 0; i < 1000; ++i) insert(result->choices, 0, i, PCC, u'b');
  EXPECT_EQ(records.choices.in_use(), 1001u);

  result_clear_choices(*result);
  insert(result->choices, 0, 0, CSEL, u'c');
  // A new choice was made since, yet the freed one keeps its contents: a freed record is not
  // handed out again at once.
  EXPECT_EQ(choice_text(*choice), u"a");
  EXPECT_EQ(result->current_choice, nullptr);
  EXPECT_EQ(records.choices.in_use(), 1u);
  // Reading a freed choice is allowed, putting it back into a list is not; a debug build stops
  // here.
  EXPECT_DEBUG_DEATH(choice_list_insert(choice, result->choices), "retired");
}

}  // namespace
}  // namespace tevk
