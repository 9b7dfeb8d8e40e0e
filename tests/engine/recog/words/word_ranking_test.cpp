/*
 * Tests how the readings of a word are put in order: by score, by a fresh search after a character
 * has changed, and by what the following word suggests for a lone stroke. Readings wraps a list
 * that make_reading fills with hand-made words, and texts() shows their order after a call.
 */
#include "engine/recog/words/word_ranking.h"

#include <gtest/gtest.h>

#include <utility>

#include "engine/recog/recog_context.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

WORD_CHOICE* make_reading(std::u16string_view text, int pri) {
  // One static group serves as the first group of every character made here, so it outlives the
  // readings that point at it.
  static CHAR_GROUP group;
  auto* reading = new WORD_CHOICE;
  for (const char16_t code : text) {
    CHAR_RESULT* result = result_init();
    result->first_group = &group;
    reading->entries.push_back({result, choice_new(choice_init_from_score(code, CHOICE_SOURCE::RCOMB, 0))});
  }
  // The entries were pushed directly, so the text has to be derived from them before texts() can
  // show it.
  word_rebuild_text(*reading);
  reading->pri = pri;
  return reading;
}

struct Readings {
  Readings(std::initializer_list<std::pair<std::u16string_view, int>> readings) {
    for (const auto& [text, pri] : readings) list.append_at_end(make_reading(text, pri));
  }
  ~Readings() { word_list_clear(list); }
  std::vector<std::u16string> texts() const {
    std::vector<std::u16string> texts;
    for (const WORD_CHOICE* reading : list) texts.push_back(reading->text);
    return texts;
  }
  SLIST<WORD_CHOICE> list;
};
using Texts = std::vector<std::u16string>;

TEST(WordRanking, PutsTheBestScoreFirstAndKeepsTheOrderOfEquals) {
  Readings readings{{u"rnan", -500}, {u"man", -100}, {u"nan", -500}, {u"mah", -100}};
  sort_word_choices(readings.list);
  EXPECT_EQ(readings.texts(), (Texts{u"man", u"mah", u"rnan", u"nan"}));
}

TEST(WordRanking, SearchesAnewOnceACharacterHasChanged) {
  ReadLine line(u"man");
  WORD_ARC& word = line.word(0);
  const auto rank = [&] {
    rerank_word(word, line, RatingMode::in_word_loop);
    return word.words.front();
  };
  const WORD_CHOICE* first = rank();
  ASSERT_NE(first, nullptr);
  EXPECT_EQ(first->text, u"man");
  // The same pointer shows that the reading was kept while the characters stayed as they were.
  EXPECT_EQ(rank(), first);
  for (CHOICE* choice : line.result(2).choices) choice_set_code(*choice, u'p');
  EXPECT_EQ(rank()->text, u"map");
}

TEST(LoneStrokes, AreReadAsTheNeighboursSuggest) {
  // Nothing tells the strokes themselves apart.
  auto& stroke_trees = recog_context().model.class_trees_2;
  auto counted = std::exchange(stroke_trees, {});
  struct Case {
    std::u16string_view top, other;
    FollowingWord following;
    std::u16string_view expected;
  };
  // The '$' and the digit beside the stroke outweigh the next word, so '$15' wins even before
  // goes_with_i. In the last row the readings differ in a second character as well, and their
  // order stays.
  for (const Case& c :
       {Case{u"1", u"I", FollowingWord::goes_with_i, u"I"}, Case{u"I", u"1", FollowingWord::other, u"I"},
        Case{u"I", u"1", FollowingWord::goes_with_i, u"I"}, Case{u"1", u"I", FollowingWord::unknown, u"1"},
        Case{u"$I5", u"$15", FollowingWord::goes_with_i, u"$15"},
        Case{u"1a", u"Ib", FollowingWord::goes_with_i, u"1a"}}) {
    Readings readings{{c.top, 0}, {c.other, 0}};
    prefer_tall_letter_reading(readings.list, c.following);
    EXPECT_EQ(readings.texts().front(), c.expected) << testing::PrintToString(c.top);
  }
  stroke_trees = std::move(counted);
}

TEST(LoneStrokes, StayWhenANeighbourHasWrittenThemInItsScript) {
  Readings readings{{u".I", 0}, {u".1", 0}};
  // The code becomes the Cyrillic letter that looks like a Latin I. The text is not rebuilt here,
  // so the reading is still known by its old '.I'.
  choice_set_code(*readings.list.front()->entries.back().choice, u'І');
  prefer_tall_letter_reading(readings.list, FollowingWord::other);
  EXPECT_EQ(readings.texts().front(), u".I");
}

}  // namespace
}  // namespace tevk
