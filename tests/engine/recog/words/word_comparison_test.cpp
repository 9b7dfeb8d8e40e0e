/*
 * Tells the case of a word and compares readings of the same groups with each other. The readings
 * lie in the slots of one table; twins are marked first, so that a reading is set against one that
 * differs and not against its own copy. Differences are counted by place, and letters that were
 * cut differently count as one.
 */
#include "engine/recog/words/word_comparison.h"

#include <gtest/gtest.h>

#include "engine/model/groups/group_editing.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

TEST(WordComparison, TellsTheCaseOfAWord) {
  for (const auto& [text, expected] :
       {std::pair(u"Paris", WordCase::capitalised), std::pair(u"USA", WordCase::capitals),
        std::pair(u"iPad", WordCase::mixed), std::pair(u"it's", WordCase::small),
        std::pair(u"B2", WordCase::has_digits), std::pair(u"...", WordCase::no_letters)}) {
    EXPECT_EQ(word_case_class(text), expected) << testing::PrintToString(std::u16string(text));
  }
}

TEST(WordComparison, FindsWhatSetsTheBestReadingsApart) {
  ReadLine line(u"corn1");
  const auto read = [&](std::u16string_view text, int score) {
    auto reading = std::make_unique<WORD_CHOICE>();
    std::vector<WORD_ENTRY> entries = entries_of(line, 0, 5);
    for (std::size_t i = 0; i < entries.size(); ++i) {
      entries[i].choice = choice_new(choice_init_single(CHOICE_SOURCE::SYSTEM, 0, text[i]));
    }
    word_set_entries(*reading, entries);
    reading->score = score;
    return reading;
  };
  const auto reading = read(u"corn1", 0), twin = read(u"corn1", 9), other = read(u"cornl", 5),
             worse = read(u"eorn1", -1);
  SC_WORD readings{};
  readings[kViterbi1] = reading.get();
  readings[kTopChoice1] = twin.get();
  readings[kTopChoice2] = other.get();
  readings[kTopAlpha] = worse.get();
  // The twin gets the mark although it has the higher score, 9 against 0.
  mark_word_source_duplicates(readings);
  EXPECT_TRUE(twin->flags.has(WordFlag::duplicate));
  EXPECT_EQ(word_difference_class(*reading, readings), WordDifference::one);
  EXPECT_EQ(word_difference_class(*other, readings), WordDifference::small_l) << "from the better one of the others";
  // 'c' against 'e' and 'l' against '1' make two.
  EXPECT_EQ(word_divergence_count(*other, *worse), 2);

  // "m" in place of "rn"
  CHAR_RESULT* joined = result_make_span(&line.group(2), &line.group(4), line.groups, false);
  CHOICE* m = choice_new(choice_init_single(CHOICE_SOURCE::SYSTEM, 0, u'm'));
  choice_list_insert(m, joined->choices);
  std::vector<WORD_ENTRY> entries = reading->entries;
  entries.erase(entries.begin() + 2, entries.begin() + 4);
  entries.insert(entries.begin() + 2, {joined, m});
  other->entries = entries;
  // The entries were replaced directly, so the text has to be made again from them: "com1".
  word_rebuild_text(*other);
  EXPECT_EQ(word_difference_class(*reading, readings), WordDifference::near_cuts);
  EXPECT_EQ(word_divergence_count(*reading, *other), 1);
}

TEST(WordComparison, SumsUpHowFarTheAdaptiveMatcherIs) {
  ReadLine line(u"abc");
  WORD_CHOICE reading;
  word_set_entries(reading, entries_of(line, 0, 3));
  line.result(0).choices.front()->AMA = 20;
  line.result(1).choices.front()->AMA = 30;
  // The end of the range is left out: 20 + 30 = 50. A choice without a distance counts 126.
  EXPECT_EQ(word_ama_sum(reading, 0, 2), 50);
  EXPECT_EQ(word_ama_sum(reading, 1, 3), 30 + 126) << "it wasn't asked about the last one";
}

}  // namespace
}  // namespace tevk
