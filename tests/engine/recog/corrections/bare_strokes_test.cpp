#include "engine/recog/corrections/bare_strokes.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

// Takes the results of the line by index, so the text may not be longer than the one the line was
// built from. Characters cost nothing here, which leaves the score to set the order.
WORD_CHOICE reading_of(ReadLine& line, std::u16string_view text, WordKind kind, int score) {
  std::vector<WORD_ENTRY> entries;
  for (int i = 0; i < static_cast<int>(text.size()); ++i) {
    entries.push_back({&line.result(i), choice_new(choice_init_from_score(text[i], CHOICE_SOURCE::RCOMB, 0))});
  }
  WORD_CHOICE reading;
  word_set_entries(reading, entries);
  reading.kind = kind;
  reading.pri = score;
  return reading;
}

/// Whether a reading comes before another one that scored better.
bool overtakes(ReadLine& line, std::u16string_view text, WordKind kind, std::u16string_view other_text) {
  WORD_CHOICE reading = reading_of(line, text, kind, -5000);
  WORD_CHOICE other = reading_of(line, other_text, WordKind::viterbi, -100);
  SC_WORD readings{};
  readings[kViterbi1] = &other;
  // The rival already holds kViterbi1, so a second Viterbi reading has to go into the next slot.
  readings[kind == WordKind::viterbi ? kViterbi2 : kDictionary1] = &reading;
  rate_bare_strokes(readings);
  return reading.pri > other.pri;
}

TEST(BareStrokes, AreReadByDictionariesAndByTheLettersAround) {
  struct Case {
    std::u16string_view better, worse;
    WordKind kind_of_better;
    int distance;  // of the two strokes in the image
    bool is_changed;
  };
  // Distance 0 leaves the choice open, while 20 means that the image clearly prefers l. MSCI
  // therefore wins at 0 but not at 20, whereas 1985 beats l985 even at 20 because its neighbours
  // are figures. The small i of industry gets no such help against l.
  for (const Case& c : {Case{u"Industry", u"lndustry", WordKind::system_dictionary, 0, true},
                        Case{u"industry", u"lndustry", WordKind::system_dictionary, 0, false},
                        Case{u"MSCI", u"MSCl", WordKind::viterbi, 0, true},
                        Case{u"MNKOI", u"MNKOi", WordKind::viterbi, 0, true},
                        Case{u"vitals", u"vitaIs", WordKind::viterbi, 0, true},
                        Case{u"MSCI", u"MSCl", WordKind::viterbi, 20, false},
                        Case{u"VoIP", u"VolP", WordKind::viterbi, 0, true},
                        Case{u"MailBox", u"MaiIBox", WordKind::viterbi, 0, true},
                        Case{u"Illy", u"llly", WordKind::viterbi, 0, false},
                        Case{u"III", u"Ill", WordKind::viterbi, 0, true},
                        Case{u"total", u"tota1", WordKind::system_dictionary, 0, true},
                        Case{u"AB1", u"ABl", WordKind::viterbi, 0, true},
                        Case{u"A1", u"Al", WordKind::viterbi, 0, false},
                        Case{u"1985", u"l985", WordKind::viterbi, 20, true},
                        Case{u"17.", u"I7.", WordKind::viterbi, 20, true},
                        Case{u"040791", u"04079I", WordKind::viterbi, 0, false},
                        Case{u"2010", u"2o1o", WordKind::viterbi, 20, true},
                        Case{u"H20", u"H2o", WordKind::viterbi, 20, false},
                        Case{u"B12", u"BI2", WordKind::viterbi, 0, false},
                        Case{u"1st", u"Ist", WordKind::viterbi, 20, true},
                        Case{u"(21st)", u"(2lst)", WordKind::viterbi, 20, true},
                        Case{u"A1st", u"AIst", WordKind::viterbi, 20, false}}) {
    ReadLine line{std::u16string(c.better)};
    for (int i = 0; i < static_cast<int>(c.better.size()); ++i) {
      choice_list_insert(choice_new(choice_init_single(CHOICE_SOURCE::CSEL, 0, u'l')), line.result(i).choices);
      choice_list_insert(choice_new(choice_init_single(CHOICE_SOURCE::CSEL, c.distance, u'I')), line.result(i).choices);
    }
    EXPECT_EQ(overtakes(line, c.better, c.kind_of_better, c.worse), c.is_changed) << testing::PrintToString(c.better);
  }
}

TEST(BareStrokes, RingsAreReadByTheirWidthAndTheCharactersAround) {
  struct Case {
    std::u16string_view better, worse;
    int width;  // of the rings, which are 30 pixels high
    bool is_changed;
  };
  // With a height of 30, a width of 27 is nearly round and speaks for O, and 20 is narrow and
  // speaks for 0. Shape alone is not enough: the neighbours must fit as well, so AO9 and a lone O
  // change nothing even at 27.
  for (const Case& c : {Case{u"FUO.O", u"FU0.0", 27, true}, Case{u"FUO.O", u"FU0.0", 20, false},
                        Case{u"27.04", u"27.O4", 20, true}, Case{u"27.04", u"27.O4", 27, false},
                        Case{u"AO9", u"A09", 27, false}, Case{u"O", u"0", 27, false}, Case{u"0", u"O", 20, false}}) {
    ReadLine line{std::u16string(c.better)};
    for (int i = 0; i < static_cast<int>(c.better.size()); ++i) {
      line.result(i).box = {40 * i, 0, 40 * i + c.width, 30};
      // Both codes get distance 0, so the classifier favours neither and the width has to decide.
      choice_list_insert(choice_new(choice_init_single(CHOICE_SOURCE::CSEL, 0, u'0')), line.result(i).choices);
      choice_list_insert(choice_new(choice_init_single(CHOICE_SOURCE::CSEL, 0, u'O')), line.result(i).choices);
    }
    EXPECT_EQ(overtakes(line, c.better, WordKind::viterbi, c.worse), c.is_changed) << testing::PrintToString(c.better);
  }
}

}  // namespace
}  // namespace tevk
