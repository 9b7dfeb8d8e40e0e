/*
 * Searches a chain of groups for the text of a word in several ways: a greedy path, two searches
 * for letters alone, and a trigram search that returns a number of ranked texts. A test makes the
 * groups first and then adds results with read(), which may span several groups and so compete
 * with the single ones. Costs are zero or negative, the nearest to 0 being the best, and their
 * sums decide which text is expected.
 */
#include "engine/recog/search/word_paths.h"

#include <gtest/gtest.h>

#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "engine/params/recog.h"

namespace tevk {
namespace {

struct Reading {
  std::u16string text;
  int cost = 0;
};

/// A run of groups with the readings of its characters, and a space behind it.
class WordPaths : public testing::Test {
 protected:
  void make_groups(int count) {
    // Makes one group more than asked for; the last becomes the space that ends the span.
    for (int i = 0; i <= count; ++i) {
      region_.groups.append_at_end(group_init());
      groups_.push_back(region_.groups.back());
    }
    groups_.back()->space_kind = BreakKind::real;
  }
  /// One of the groups from `first` up to `end` takes as much ink as any other.
  CHAR_RESULT& read(int first, int end, std::initializer_list<Reading> readings) {
    CHAR_RESULT* result = result_init_span(groups_[first], groups_[end], {}, end - first, 100 * (end - first));
    groups_[first]->starting_results.append_at_end(result);
    result->least_context_cost = 0;
    for (const auto& [text, cost] : readings) {
      CHOICE choice = choice_init_from_score(text[0], CHOICE_SOURCE::SYSTEM, cost);
      // The choice is made from the first character alone; this gives it the whole text, such as
      // "fi".
      choice_set_codes(choice, text);
      result->choices.append_at_end(choice_new(choice));
    }
    return *result;
  }
  /// A group for each character.
  void read_text(std::u16string_view text) {
    make_groups(static_cast<int>(text.size()));
    for (int i = 0; i < static_cast<int>(text.size()); ++i) read(i, i + 1, {{std::u16string(1, text[i])}});
  }
  void end_line_at(int group) {
    groups_[group]->space_kind = BreakKind::thin;
    groups_[group]->flags.set(GroupFlag::line_end);
  }
  WordSpan span() { return {region_, groups_.front(), groups_.back()}; }

  static std::u16string text_of(const std::unique_ptr<WORD_CHOICE>& word) { return word ? word->text : u"none"; }
  std::vector<std::u16string> trigram_texts(const TrigramSearch& search) {
    SLIST<WORD_CHOICE> words;
    trigram_word_search(span(), search, words);
    std::vector<std::u16string> texts;
    for (const WORD_CHOICE* word : words) {
      // Ranks count from 1 in the order of the list.
      EXPECT_EQ(word->rank, static_cast<int>(texts.size()) + 1);
      texts.push_back(word->text);
    }
    word_list_clear(words);
    return texts;
  }

  POLY_REGN region_;
  std::vector<CHAR_GROUP*> groups_;
};

TEST_F(WordPaths, GreedyPathJoinsPiecesWhereThatIsBetter) {
  make_groups(3);
  read(0, 1, {{u"r", -4000}, {u"f", -9000}});
  read(1, 2, {{u"n", -3000}});
  read(0, 2, {{u"m", -3000}});
  CHAR_RESULT& last = read(2, 3, {{u"e", -100}});
  // "me" costs 3000 + 100 = 3100, "rne" 4000 + 3000 + 100 = 7100.
  EXPECT_EQ(text_of(build_greedy_word_choice(span())), u"me");
  result_clear_choices(last);
  // Without a choice in the last group no path reaches the end, and there is no word at all.
  EXPECT_EQ(text_of(build_greedy_word_choice(span())), u"none");
}

TEST_F(WordPaths, GreedyPathTakesRejectsOnlyWhereNothingElseIs) {
  make_groups(2);
  read(0, 1, {{u"a", -200000}});
  read(1, 2, {{u"\x0F", 0}});
  read(0, 2, {{u"d", -200000}});
  // Both ways add up to -200000, so 'd' wins only because a reject weighs more than its own cost
  // of 0.
  EXPECT_EQ(text_of(build_greedy_word_choice(span())), u"d");
}

TEST_F(WordPaths, OnlyAHyphenLeadsIntoTheNextLine) {
  make_groups(4);
  read(0, 1, {{u"a", 0}});
  // The cheapest readings, '~' and a space, would cost nothing. The path has to pay 5000 twice,
  // for the hyphen and for leaving out the space, to get over the line end.
  read(1, 2, {{u"~", 0}, {u"-", -5000}});
  read(2, 3, {{u" ", 0}, {std::u16string(1, kNoSpaceChoice), -5000}});
  read(3, 4, {{u"b", 0}});
  end_line_at(2);
  const std::unique_ptr<WORD_CHOICE> word = build_greedy_word_choice(span());
  EXPECT_EQ(text_of(word), u"a-b");
  EXPECT_EQ(trigram_texts({.count = 1}), std::vector<std::u16string>{u"a-b"});
}

TEST_F(WordPaths, LetterSearchesAllowMarksAroundTheLetters) {
  struct Case {
    std::u16string text;
    bool capitals, letters;
  };
  // Up to two marks may stand on either side, but three in front are too many, and so is one
  // between letters. Digits aren't allowed, and marks alone make no word.
  const Case cases[] = {
      {u"A", true, true},    {u"a", false, true},    {u"AB", true, true},     {u"Ab", false, true},
      {u"(A)", true, true},  {u"((A))", true, true}, {u"(((A", false, false}, {u"A.B", false, false},
      {u"A1", false, false}, {u"()", false, false},
  };
  for (const auto& [text, capitals, letters] : cases) {
    // The vector points to groups of the region, so both are emptied together.
    group_list_clear(region_.groups);
    groups_.clear();
    read_text(text);
    EXPECT_EQ(run_word_path_search(span()) != nullptr, capitals) << testing::PrintToString(text);
    EXPECT_EQ(run_word_path_search_alpha(span()) != nullptr, letters) << testing::PrintToString(text);
  }
}

TEST_F(WordPaths, LetterSearchTakesTheBestLetters) {
  make_groups(2);
  read(0, 1, {{u"0", 0}, {u"O", -1000}, {u"Q", -1500}});
  read(1, 2, {{u"1", 0}, {u"l", -1000}, {u"I", -2000}});
  // The digits are cheapest but not allowed. Among capitals 'I' is the only choice for the second
  // place, though 'l' costs less.
  EXPECT_EQ(text_of(run_word_path_search(span())), u"OI");
  EXPECT_EQ(text_of(run_word_path_search_alpha(span())), u"Ol");
}

TEST_F(WordPaths, TrigramSearchFindsEachTextOnce) {
  make_groups(2);
  read(0, 1, {{u"f", -100}, {u"t", -400}});
  read(1, 2, {{u"i", -100}});
  read(0, 2, {{u"fi", -3000}});
  // "fi" can be had as two letters for 200 or as one result for 3000, but is listed once. With
  // "ti" for 500 that makes two texts, although three were asked for.
  EXPECT_EQ(trigram_texts({.count = 3}), (std::vector<std::u16string>{u"fi", u"ti"}));
  EXPECT_EQ(trigram_texts({.count = 1}), (std::vector<std::u16string>{u"fi"}));
}

TEST_F(WordPaths, CharactersMayCountForTheirInk) {
  make_groups(3);
  for (int i : {0, 1, 2}) read(i, i + 1, {{u"i", -3000}});
  read(1, 3, {{u"n", -300}});
  read(0, 3, {{u"m", -1400}});
  // Unweighted, 'm' costs 1400 and "in" 3000 + 300 = 3300.
  EXPECT_EQ(trigram_texts({.count = 1}), std::vector<std::u16string>{u"m"});
  trigram_perimeter_weighting = 1;
  // Each cost now counts for as many groups as its ink comes from: 'm' rises to 3 * 1400 = 4200
  // and "in" only to 3000 + 2 * 300 = 3600.
  EXPECT_EQ(trigram_texts({.count = 1}), std::vector<std::u16string>{u"in"});
  // A global parameter, which would otherwise change the searches of later tests.
  trigram_perimeter_weighting = 0;
}

}  // namespace
}  // namespace tevk
