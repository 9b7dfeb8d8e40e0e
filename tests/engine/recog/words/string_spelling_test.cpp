/*
 * Matches a text against the choices of a word's groups and grades the match from exact to none,
 * or returns the path of results that spells it. A result may span several groups and a choice may
 * hold several letters, so one text can be reached by different paths.
 */
#include "engine/recog/words/string_spelling.h"

#include <gtest/gtest.h>

#include "tests/engine/recog/search/read_word.h"

namespace tevk {
namespace {

TEST(Spelling, GradesHowFarAWordReadsAsAText) {
  struct Case {
    std::initializer_list<std::u16string_view> letters;
    std::u16string_view text;
    SpellingGrade grade;
  };
  // Each string holds the choices of one group, so "ce" may be read as 'c' or 'e'. One 'x' may be
  // skipped at a lower grade, three in a row may not.
  for (const Case& c :
       {Case{{u"r", u"n"}, u"rn", SpellingGrade::exact}, Case{{u"m"}, u"rn", SpellingGrade::none},
        Case{{u"ce", u"o"}, u"eo", SpellingGrade::exact}, Case{{u"1", u"0"}, u"IO", SpellingGrade::stroke_or_round},
        Case{{u"a", u"b"}, u"aB", SpellingGrade::other_case},
        Case{{u"a", u".", u"b"}, u"ab", SpellingGrade::skipped_mark},
        Case{{u"a", u"x", u"b"}, u"ab", SpellingGrade::skipped_character},
        Case{{u"a", u"x", u"x", u"x", u"b"}, u"ab", SpellingGrade::none}}) {
    ReadWord word(c.letters);
    EXPECT_EQ(enumerate_choice_combinations(word.span(), c.text), c.grade) << testing::PrintToString(c.text);
  }
}

TEST(Spelling, TellsGuessesFromWhatWasSeen) {
  ReadWord word{u"x", u"o"};
  CHAR_RESULT& x = *word.group(0)->starting_results.front();
  // The grade allows for an 'n' with this source, but no path is built on it.
  ReadWord::add_choice(x, u"n", CHOICE_SOURCE::AMBI);
  EXPECT_EQ(enumerate_choice_combinations(word.span(), u"no"), SpellingGrade::ambiguity);
  EXPECT_TRUE(find_string_path(word.span(), u"no").empty());
}

TEST(Spelling, FindsThePathThroughJoinedGroups) {
  ReadWord word{u"i", u"l", u"o"};
  CHAR_RESULT& joined = word.join(0, 2);
  ReadWord::add_choice(joined, u"fi");
  const std::vector<WORD_ENTRY> path = find_string_path(word.span(), u"fio");
  ASSERT_EQ(path.size(), 2);
  EXPECT_EQ(path[0].result, &joined);
  EXPECT_EQ(word_choice_from_string(word.span(), u"ilo")->text, u"ilo");
  EXPECT_EQ(word_choice_from_string(word.span(), u"il"), nullptr);
}

TEST(Spelling, GivesUpOnLongSpansInTime) {
  ReadWord word{u"a", u"a", u"a", u"a", u"a", u"a", u"a", u"a", u"a", u"a", u"a", u"a",
                u"a", u"a", u"a", u"a", u"a", u"a", u"a", u"a", u"a", u"a", u"a", u"a"};
  // With pairs that read "aa" there are 75025 ways through the 24 groups, and the 'b' at the end
  // of the text fails them all.
  for (int i = 0; i + 2 <= 24; ++i) ReadWord::add_choice(word.join(i, i + 2), u"aa");
  EXPECT_EQ(enumerate_choice_combinations(word.span(), u"aaaaaaaaaaaaaaaaaaaaaaab"), SpellingGrade::none);
}

}  // namespace
}  // namespace tevk
