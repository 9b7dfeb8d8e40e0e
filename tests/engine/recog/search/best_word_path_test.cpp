/*
 * Picks the best chain of words between two nodes of a line's word graph and checks it against the
 * readings attached to the arcs. ReadLine builds the graph, add_reading hangs a scored reading on
 * an arc, and words_of turns the path into texts to compare. Scores are zero or negative here, and
 * higher is better.
 */
#include "engine/recog/search/best_word_path.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

WORD_CHOICE& add_reading(WORD_ARC& word, const std::vector<WORD_ENTRY>& entries, int score,
                         WordKind kind = WordKind::top_choice) {
  auto* reading = new WORD_CHOICE;
  word_set_entries(*reading, entries);
  reading->pri = score;
  reading->kind = kind;
  word.words.append_at_end(reading);
  return *reading;
}

std::vector<std::u16string> words_of(const WORD_POS_ARRAY& path) {
  std::vector<std::u16string> words;
  for (const WORD_POSITION& position : path) words.push_back(position.choice->text);
  return words;
}

using Words = std::vector<std::u16string>;

TEST(BestWordPath, PrefersAWordOfTheDictionaryToItsParts) {
  // The word gains 150000, and 300000 for the break inside.
  for (const auto& [score, expected] :
       {std::pair(-450000, Words{u"to day"}), std::pair(-450090, Words{u"to", u"day"})}) {
    // The parts sum to -40 - 50 = -90. With both gains, 450000 together, the joined word comes to
    // 0 in the first case and wins; in the second it comes to -90 as well, and the tie goes to the
    // parts.
    ReadLine line(u"to|day");
    add_reading(line.word(0), entries_of(line, 0, 2), -40);
    // The break is entry 2, so "day" begins at 3; the end is exclusive.
    add_reading(line.word(1), entries_of(line, 3, 6), -50);
    WORD_ARC& joined = *wordgraph_find_span_arc(line.node(0), 3);
    add_reading(joined, entries_of(line, 0, 6), score, WordKind::system_dictionary);
    EXPECT_EQ(words_of(best_word_path(line.graph_nodes.front(), line.graph_nodes.back(), line)), expected);
  }
}

TEST(BestWordPath, GoesOnPastPartsWithoutReadings) {
  ReadLine line(u"a b c");
  // The middle word stays without a reading, which mustn't end the path.
  add_reading(line.word(0), entries_of(line, 0, 1), -900);
  add_reading(line.word(2), entries_of(line, 4, 5), -900);
  const DLIST<WORD_GRAPH_NODE>& nodes = line.graph_nodes;
  EXPECT_EQ(words_of(best_word_path(nodes.front(), nodes.back(), line)), (Words{u"a", u"c"}));
  EXPECT_EQ(words_of(best_word_path(&line.node(1), nodes.back(), line)), (Words{u"c"}));
  EXPECT_TRUE(best_word_path(nodes.front(), nodes.front(), line).empty());
}

TEST(BestWordPath, LeavesOutWordsThatBeginBeforeIt) {
  ReadLine line(u"a|b|c");
  for (int i : {0, 1, 2}) add_reading(line.word(i), entries_of(line, 2 * i, 2 * i + 1), -900);
  // At 0 this would beat the single words at -900 each, but it starts at the first node, before
  // the path does.
  add_reading(*wordgraph_find_span_arc(line.node(0), 3), entries_of(line, 0, 5), 0);
  EXPECT_EQ(words_of(best_word_path(&line.node(1), line.graph_nodes.back(), line)), (Words{u"b", u"c"}));
}

}  // namespace
}  // namespace tevk
