/*
 * Checks what the letters tell about the style of their words, and how words and readings are
 * marked from it. Votes and counts look at one word, while the marking functions go through a list
 * of regions, for which a single line stands in here. Most tests use made-up lines and set flags
 * or slants by hand; the first sets real type, so that the shapes themselves are judged.
 */
#include <gtest/gtest.h>

#include "tests/engine/model/groups/set_line.h"

namespace tevk {
namespace {

using Regions = ISLIST<POLY_REGN>;

TEST(WordVotes, TellItalicTypeFromUprightType) {
  for (std::u16string text : {u"number", u"Hamburg", u"position", u"Three"}) {
    for (std::string style : {"Serif-Regular", "Serif-Italic", "Sans-Regular", "Sans-Italic"}) {
      const SetLine line(liberation(style), text);
      const int vote = word_italic_vote(*line.graph_nodes.front()->outgoing.front(), line, true);
      // Above zero means italic; zero and below do not, so an undecided vote passes for upright.
      EXPECT_EQ(vote > 0, style.ends_with("Italic")) << style << " " << text.size() << ": " << vote;
    }
  }
}

TEST(WordVotes, WeighMarksOfTheLetters) {
  // Of these letters, only the marks count: i for italic, u for upright.
  for (auto [marks, vote] : {std::pair("i", 0),
                             {"ii", 2},
                             {"iui", 0},
                             {"iiiiu", 3},
                             {"iiiuu", 0},
                             {"uuuuu", -5},
                             {"uuuuiii", 0},
                             {"uuuuuui", -5},
                             {"uuuuuiii", -2}}) {
    const std::string_view letters = marks;
    ReadLine line(std::u16string(letters.size(), u'w'));
    for (int i = 0; i < static_cast<int>(letters.size()); ++i) {
      line.result(i).flags.set(letters[i] == 'i' ? ResultFlag::italic : ResultFlag::upright);
    }
    // The vote is the number of italic marks less the upright ones, but a difference of only one
    // gives 0: iiiiu gives 4 - 1 = 3, and iiiuu gives 0.
    EXPECT_EQ(word_italic_vote(line.word(0), line, false), vote) << marks;
  }
}

TEST(WordVotes, CountSerifs) {
  ReadLine line(u"ab|c,d");
  line.result(0).flags.set(ResultFlag::serif);
  line.result(1).flags.set(ResultFlag::sans);
  // This is the comma, and its mark must not count; c and d are the two others.
  line.result(4).flags.set(ResultFlag::serif);
  const WordStyleCounts counts = word_style_counts(wordgraph_find_span_arc(line.node(0), 2), line);
  EXPECT_EQ(counts.serif, 1);
  EXPECT_EQ(counts.sans, 1);
  EXPECT_EQ(counts.other, 2);
  // No word at all counts as nothing.
  EXPECT_EQ(word_style_counts(nullptr, line).other, 0);
}

TEST(WordMarks, WordsThatTellNothingFollowTheirNeighbours) {
  // w stands for an italic word, y for an upright one; a dash tells nothing.
  for (auto [text, italic] : {std::pair(u"www - yyy", "110"), {u"- www -", "111"}, {u"- yyy -", "000"}, {u"-", "0"}}) {
    ReadLine line(text);
    // The groups include the breaks between words, whose code is neither letter, so both flags are
    // cleared there.
    for (int i = 0; i < static_cast<int>(line.groups.size()); ++i) {
      const char16_t code = line.result(i).choices.front()->codes[0];
      line.result(i).flags.set(ResultFlag::italic, code == u'w');
      line.result(i).flags.set(ResultFlag::upright, code == u'y');
    }
    Regions regions;
    regions.append_at_end(&line);
    words_mark_italic(regions);
    std::string marks;
    for (const WORD_GRAPH_NODE* node : line.graph_nodes) {
      // One digit for each word, in line order. A dash takes the style of the word before it, or
      // of the next one at the start of the line; alone it stays upright.
      for (const WORD_ARC* word : node->outgoing) marks += word->flags.has(ArcFlag::italic) ? '1' : '0';
    }
    EXPECT_EQ(marks, italic);
  }
}

TEST(WordMarks, NumbersHaveMoreDigitsThanLetters) {
  for (auto [text, numeric] : {std::pair(u"1.250,-", true),
                               {u"$10", true},
                               {u"24th", true},
                               {u"10", false},
                               {u"page5", false},
                               {u"Illo", false}}) {
    ReadLine line(text);
    Regions regions;
    regions.append_at_end(&line);
    words_mark_numeric(regions);
    // The number of digits alone doesn't decide: 24th passes with two digits and two letters, and
    // $10 passes, but a bare 10 does not.
    EXPECT_EQ(line.word(0).flags.has(ArcFlag::numeric), numeric) << line.groups.size();
  }
}

TEST(WordMarks, ChosenReadingsFollowTheBreaksThatWordsReachOver) {
  for (int level : {1, 2, 3}) {
    ReadLine line(u"a|b_c d");
    Regions regions;
    regions.append_at_end(&line);
    regions_mark_words(level, regions);
    std::u16string chosen;
    // Breaks are groups too and have a chosen reading of their own, which is why a space or a plus
    // turns up between the letters.
    for (const CHAR_GROUP* group : line.groups) {
      const CHAR_RESULT& result = *group->starting_results.front();
      EXPECT_TRUE(result.flags.has(ResultFlag::chosen));
      for (const CHOICE* choice : result.choices) {
        if (!choice->flags.has(ChoiceFlag::chosen)) continue;
        chosen += choice->codes[0] == kNoSpaceChoice ? u'+' : choice->codes[0];
      }
    }
    // Level 1 reaches over no break, level 2 over the bar, and level 3 over the underscore as
    // well. The space stays a space at all three.
    EXPECT_EQ(chosen, level == 1 ? u"a b c d " : level == 2 ? u"a+b c d " : u"a+b+c d ");
  }
}

TEST(WordVotes, FindWhereTheSlantChanges) {
  // Digits stand for the slant of the letters, 0 for upright ones.
  for (auto [slants, letters] :
       {std::pair("555000", 3), {"5000000", 1}, {"50", 0}, {"0055555", 2}, {"5050", 0}, {"5", 0}}) {
    const int count = static_cast<int>(std::string_view(slants).size());
    ReadLine line(std::u16string(count, u'n'));
    for (int i = 0; i < count; ++i) line.group(i).slant = static_cast<uint8_t>(slants[i] - '0');
    WORD_CHOICE word;
    word_set_entries(word, entries_of(line, 0, count));
    // The result is the number of letters before the change, so 555000 splits after 3. It is 0
    // where no split is found: a slant that changes back and forth, as in 5050, gives none, and
    // neither do words as short as 50.
    EXPECT_EQ(word_best_slant_split(word, line).letters, letters) << slants;
  }
}

}  // namespace
}  // namespace tevk
