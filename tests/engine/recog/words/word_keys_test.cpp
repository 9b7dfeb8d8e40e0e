/*
 * Compares the numbers of word keys with one another, since the tests need their order and not
 * their exact values. The first test moves the score of a rival reading against a fixed one; the
 * second lowers the CLP of characters in a word and in its neighbour.
 */
#include "engine/recog/words/word_keys.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

TEST(WordKeys, TellHowMuchBetterOtherReadingsAre) {
  ReadLine line(u"cat");
  WORD_CHOICE reading, other;
  word_set_entries(reading, entries_of(line, 0, 3));
  word_set_entries(other, entries_of(line, 0, 3));
  SC_WORD readings{};
  readings[kTopChoice1] = &reading;
  readings[kTopChoice2] = &other;
  // The reading stays at -50000 and its rival moves by the lead; over three letters, a lead of
  // 30000 is 10000 for each.
  const auto key_with_lead = [&](int lead) {
    reading.cls = -50000;
    other.cls = reading.cls + lead;
    return word_model_key(reading, readings).number();
  };
  EXPECT_EQ(key_with_lead(0), key_with_lead(-20000)) << "the best one";
  EXPECT_LT(key_with_lead(0), key_with_lead(2000));
  EXPECT_LT(key_with_lead(2000), key_with_lead(30000)) << "costs are means over the groups";
  EXPECT_LT(key_with_lead(30000), key_with_lead(60000)) << "less likely than one in ten";
}

TEST(WordKeys, TellWhetherAWordMayBeDirt) {
  ReadLine line(u"ab_c");
  WORD_CHOICE first, second;
  word_set_entries(first, entries_of(line, 0, 2));
  word_set_entries(second, entries_of(line, 3, 4));
  line.word_positions = {{&line.word(0), &first}, {&line.word(1), &second}};
  const auto key = [&] { return word_junk_key(line.word_positions, 0).number(); };
  const int clear = key();
  second.entries[0].choice->CLP = -3000;
  const int beside_dirt = key();
  // The neighbour's low CLP stays, so the last key counts both.
  first.entries[1].choice->CLP = -3000;
  EXPECT_LT(clear, beside_dirt);
  EXPECT_LT(beside_dirt, key()) << "its own characters count more";
  line.word_positions.clear();
}

}  // namespace
}  // namespace tevk
