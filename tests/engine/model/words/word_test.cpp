/*
 * Checks the readings of words and the arcs that hold them. A reading is built from entries, pairs
 * of a letter result and one of its choices, which give its text, its script and whether it may
 * stand as a word. Readings are then put into the ranked list of an arc. The last tests go over
 * the nodes and groups that an arc covers, where the end is not counted.
 */
#include "engine/model/words/word.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

TEST(WordChoice, HoldsTheTextOfItsEntries) {
  ReadLine line(u"ab");
  CHOICE accent = choice_init_single(CHOICE_SOURCE::SYSTEM, 0, u'^');
  CHOICE reject = choice_init_single(CHOICE_SOURCE::CSEL, 0, kRejectCode);
  std::vector<WORD_ENTRY> entries = entries_of(line, 0, 2);
  // The accent belongs to no letter result; it appears in the displayed text but not in the plain
  // one.
  entries.insert(entries.begin() + 1, {nullptr, &accent});
  entries.push_back({&line.result(0), &reject});
  WORD_CHOICE word;
  EXPECT_TRUE(word_set_entries(word, entries));
  EXPECT_EQ(word.text, u"ab");
  EXPECT_EQ(word_display_text(word), u"a^b");
  EXPECT_EQ(word.entries.size(), 3u);
  // The reject is marked as used although it is left out of the three entries that remain.
  EXPECT_TRUE(reject.flags.has(ChoiceFlag::in_word));

  word.rank = 2;
  EXPECT_EQ(word_choice_dump(word), u"TOPCHOICE[MIXED] rank 2 cls=0, pri=0, w=0, =0, n=0[61][62][f]:ab[a^b]\n");
}

TEST(WordChoice, RunsOnOverALineEndOnlyBehindAHyphen) {
  for (auto [text, whole] : {std::pair(u"ab-|cd", true), {u"abc|cd", false}}) {
    ReadLine line(text);
    // Group 3 is the break itself, since both texts have three characters before the bar.
    line.group(3).flags.set(GroupFlag::line_end);
    std::vector<WORD_ENTRY> entries = entries_of(line, 0, 6);
    entries[3].choice = line.result(3).choices.back();  // no space
    WORD_CHOICE word;
    EXPECT_EQ(word_set_entries(word, entries), whole);
    EXPECT_EQ(line.result(0).choices.front()->flags.has(ChoiceFlag::in_word), whole);
    // The text is filled in even when the word is refused, but its choices are then not marked as
    // used.
    EXPECT_EQ(word.text.size(), 5u);
  }
}

TEST(WordChoice, TellsLoneStrokesAndItsScript) {
  struct {
    std::u16string text;
    bool lone;
    int script;
  } cases[] = {{u"(I", true, -1}, {u"1", true, 0}, {u"aI", false, -2}, {u"", false, 0}, {u"жцa", false, 1}};
  for (const auto& c : cases) {
    ReadLine line(c.text);
    WORD_CHOICE word;
    word_set_entries(word, entries_of(line, 0, static_cast<int>(c.text.size())));
    EXPECT_EQ(word_is_lone_I_or_1(word), c.lone);
    // Latin letters count -1 and Cyrillic ones +1, while digits and brackets count nothing: two
    // Cyrillic letters and one Latin give 1.
    EXPECT_EQ(word_script_vote(word), c.script);
  }
}

TEST(WordList, OrdersHeadWordsFirstAndMarksRepeats) {
  WORD_ARC arc;
  auto insert = [&](std::u16string_view text, int cls, bool head) {
    auto* word = new WORD_CHOICE;
    word->text = text;
    word->cls = cls;
    word->flags.set(WordFlag::head, head);
    word_list_insert(word, arc.words);
  };
  auto order = [&] {
    std::u16string text;
    for (const WORD_CHOICE* word : arc.words) {
      text += word->flags.has(WordFlag::duplicate) ? u"(" + word->text + u")" : word->text;
    }
    return text;
  };
  insert(u"a", -50, false);
  insert(u"b", -40, false);
  insert(u"c", -50, false);
  insert(u"a", -45, false);
  // Higher cls comes first, and equal ones keep the order in which they came. The new a at -45
  // goes before the old one at -50, which becomes the repeat.
  EXPECT_EQ(order(), u"ba(a)c");
  insert(u"x", -90, true);
  insert(u"a", -80, true);
  insert(u"x", -80, true);
  // Head words lead even with a lower cls. The a at -45 stays unmarked, though a head word has the
  // same text.
  EXPECT_EQ(order(), u"ax(x)ba(a)c");  // head words only repeat head words
}

TEST(WordArc, StampsTheNodesItSpans) {
  ReadLine line(u"a|b|c d");
  WORD_ARC* word = wordgraph_find_span_arc(line.node(0), 3);
  line.node(3).stamp = 9;
  // Node 3 is where the word ends, not part of it, so its stamp of 9 doesn't count and is not
  // overwritten below.
  EXPECT_EQ(wordgraph_arc_max_node_stamp(*word, line.graph_nodes), 0);
  wordgraph_arc_set_node_stamp(*word, 4, line.graph_nodes);
  EXPECT_EQ(line.node(2).stamp, 4);
  EXPECT_EQ(line.node(3).stamp, 9);
  EXPECT_EQ(wordgraph_arc_max_node_stamp(*word, line.graph_nodes), 4);
}

TEST(WordArc, TellsThePerimeterOfItsLetters) {
  ReadLine line(u"abc");
  line.result(1).perimeter = 7;
  CHAR_RESULT* pair = result_init_span(&line.group(0), &line.group(2), {}, 2, 1000);
  line.group(0).starting_results.append_at_end(pair);
  // The path takes the first result at each group, so the pair at the end of the list plays no
  // part: 40 + 7 + 40 = 87.
  EXPECT_EQ(result_path_perimeter(&line.group(0), line.node(0).end_group), 87);
  line.group(0).starting_results.remove(&line.result(0));
  // Now the pair is the first result. It covers a and b with 1000, and c adds 40.
  EXPECT_EQ(result_path_perimeter(&line.group(0), line.node(0).end_group), 1040);
}

}  // namespace
}  // namespace tevk
