/*
 * Checks when a clearly read code such as FYE is put before a dictionary word that looks like it.
 * Both readings share the results of one line and differ in the cost of their first character. The
 * code starts far behind, at -200000 against -100, so it comes first only if rate_clear_codes
 * steps in.
 */
#include "engine/recog/corrections/clear_codes.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

/// The first character costs as told, the others nothing.
WORD_CHOICE reading_of(ReadLine& line, std::u16string_view text, WordKind kind, int first_cost, int score) {
  std::vector<WORD_ENTRY> entries;
  for (int i = 0; i < static_cast<int>(text.size()); ++i) {
    const int cost = i == 0 ? first_cost : 0;
    entries.push_back({&line.result(i), choice_new(choice_init_from_score(text[i], CHOICE_SOURCE::RCOMB, cost))});
  }
  WORD_CHOICE reading;
  word_set_entries(reading, entries);
  reading.kind = kind;
  reading.pri = score;
  return reading;
}

TEST(ClearCodes, ComeBeforeWordsAndNumbersThatAreLikeThem) {
  struct Case {
    std::u16string_view code, word;
    int cost_of_code, cost_of_word;
    bool is_changed;
  };
  // The code must be cheap and the word dear: FYE wins with -6000 against -84000, but not with
  // -20000 against the same word, nor with -6000 against -50000. Two letters need more, as Di
  // fails at -90000 and passes at -290000.
  for (const Case& c : {Case{u"FYE", u"EYE", -6000, -84000, true}, Case{u"FYE", u"EYE", -20000, -84000, false},
                        Case{u"FYE", u"EYE", -6000, -50000, false}, Case{u"Q331", u"0331", -900, -130000, true},
                        Case{u"Fye", u"Eye", 0, -290000, false}, Case{u"Di", u"Pi", 0, -290000, true},
                        Case{u"Di", u"Pi", 0, -90000, false}, Case{u"Wo", u"wo", 0, -290000, false},
                        Case{u"FIGHT", u"EIGHT", 0, -90000, false}, Case{u"I95", u"195", 0, -90000, false}}) {
    ReadLine line{std::u16string(c.code)};
    WORD_CHOICE code = reading_of(line, c.code, WordKind::viterbi, c.cost_of_code, -200000);
    WORD_CHOICE word = reading_of(line, c.word, WordKind::system_dictionary, c.cost_of_word, -100);
    SC_WORD readings{};
    readings[kViterbi1] = &code;
    readings[kDictionary1] = &word;
    rate_clear_codes(readings);
    EXPECT_EQ(code.pri > word.pri, c.is_changed) << testing::PrintToString(c.code);
  }
}

}  // namespace
}  // namespace tevk
