/*
 * Gives characters a few choices with set costs, lets the bracket code change a reading or rate
 * two of them, and checks which one wins. Costs are negative, and the further below zero, the less
 * likely the choice. The choices that come with a line are thrown away first, so that no others
 * take part.
 */
#include "engine/recog/words/bracket_pairs.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

TEST(BracketPairs, AreReadAsOneKind) {
  struct Case {
    std::u16string_view read, wanted;
    int cost_of_others;  // of the brackets that aren't read, each
  };
  // At -20000 for each other bracket "{7}" becomes "(7)", at -200000 it stays. A bracket without a
  // partner isn't changed.
  for (const Case& c : {Case{u"(7}", u"(7)", -20000}, Case{u"{7)", u"(7)", -20000}, Case{u"{7}", u"(7)", -20000},
                        Case{u"{7}", u"{7}", -200000}, Case{u"[7]", u"[7]", -60000}, Case{u"(7", u"(7", -20000},
                        Case{u"7}", u"7}", -20000}, Case{u"((7]}", u"((7))", -20000}}) {
    ReadLine line{std::u16string(c.read)};
    std::vector<WORD_ENTRY> entries;
    for (int i = 0; i < static_cast<int>(c.read.size()); ++i) {
      CHAR_RESULT& result = line.result(i);
      while (CHOICE* choice = result.choices.pop_front()) choice_free(choice);
      // The first two places offer opening brackets and later ones closing brackets, but a '}' is
      // closing anywhere, as in "7}".
      const std::u16string_view alike = c.read[i] == u'7' ? u"7" : i < 2 && c.read[i] != u'}' ? u"([{" : u")]}";
      for (const char16_t code : alike) {
        const int cost = code == c.read[i] ? 0 : c.cost_of_others;
        CHOICE* choice = choice_new(choice_init_from_score(code, CHOICE_SOURCE::RCOMB, cost));
        result.choices.append_at_end(choice);
        if (code == c.read[i]) entries.push_back({&result, choice});
      }
    }
    WORD_CHOICE reading;
    word_set_entries(reading, entries);
    match_brackets(reading);
    EXPECT_EQ(reading.text, c.wanted) << testing::PrintToString(c.read);
  }
}

TEST(BracketPairs, AreCompletedAroundNumbers) {
  struct Case {
    std::u16string read, wanted;
    int cost_of_one = -20000;
  };
  // The last '1' of "(2431" costs -20000 and turns into the ')' that is wanting, though that costs
  // -200000. At -100 the '1' is too sure to change, and "a4" is no number.
  for (const auto& [read, wanted, cost_of_one] :
       {Case{u"(2431", u"(243)"}, Case{u"175.9)", u"(75.9)"}, Case{u"(2011", u"(2011", -100}, Case{u"(a41", u"(a41"},
        Case{u"(211)", u"(211)"}}) {
    ReadLine line(read);
    std::vector<WORD_ENTRY> entries;
    for (int i = 0; i < static_cast<int>(read.size()); ++i) {
      CHAR_RESULT& result = line.result(i);
      while (CHOICE* choice = result.choices.pop_front()) choice_free(choice);
      const auto add = [&result](char16_t code, int cost) {
        CHOICE* choice = choice_new(choice_init_from_score(code, CHOICE_SOURCE::RCOMB, cost));
        result.choices.append_at_end(choice);
        return choice;
      };
      entries.push_back({&result, add(read[i], read[i] == u'1' ? cost_of_one : 0)});
      // A '1' at the start can become an opening bracket, a later one a closing bracket.
      if (read[i] == u'1') add(i == 0 ? u'(' : u')', -200000);
    }
    WORD_CHOICE reading;
    word_set_entries(reading, entries);
    match_brackets(reading);
    EXPECT_EQ(reading.text, wanted);
  }
}

TEST(BracketPairs, AreLikelierThanBracketsAlone) {
  struct Case {
    std::u16string_view paired, other;
    int cost_of_paired;
    bool is_first;
  };
  // With -5000 against -100 the paired reading starts behind. It gets ahead at a cost of -100
  // against -500, but not at -900, nor when the other is paired too or its own bracket is left
  // open.
  for (const Case& c : {Case{u"(INC)", u"ONC)", -100, true}, Case{u"(INC)", u"ONC)", -900, false},
                        Case{u"(INC)", u"[ONC]", -100, false}, Case{u"(INC", u"ONC)", -100, false}}) {
    WORD_CHOICE paired, other;
    paired.text = c.paired;
    paired.cls = c.cost_of_paired;
    paired.pri = -5000;
    other.text = c.other;
    other.cls = -500;
    other.pri = -100;
    SC_WORD readings{};
    readings[kTopChoice1] = &paired;
    readings[kViterbi1] = &other;
    rate_brackets(readings);
    EXPECT_EQ(paired.pri > other.pri, c.is_first) << testing::PrintToString(c.paired);
  }
}

}  // namespace
}  // namespace tevk
