/*
 * Checks the graph of words over a line: nodes stand at the breaks, and arcs are words that lead
 * from one node to a later one. In the texts, a bar is a weak break that a longer arc may reach
 * over, and a space is one that it may not. Arcs hang in the outgoing list of their start and the
 * incoming list of their target, so adding, dropping or removing has to keep both in step.
 */
#include "engine/model/words/word_graph.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

TEST(WordGraph, ReachesOverWeakerBreaksWithOneArc) {
  ReadLine line(u"ab|cd ef");
  WORD_GRAPH_NODE& first = line.node(0);
  EXPECT_EQ(wordgraph_find_span_arc(first, 1), &line.word(0));
  EXPECT_EQ(wordgraph_find_span_arc(line.node(2), 3), &line.word(2));

  WORD_ARC* joined = wordgraph_find_span_arc(first, 2);
  EXPECT_EQ(joined, first.outgoing.back());
  EXPECT_EQ(joined->start, &first);
  EXPECT_EQ(joined->last, &line.node(1));
  EXPECT_EQ(joined->target, &line.node(2));
  EXPECT_EQ(joined->span, 2);
  EXPECT_EQ(joined->box, I2BOX(0, 80, 50, 100));
  EXPECT_EQ(line.node(2).incoming.back(), joined);
  // Asking for more finds the same arc, as the space stops it; no second one is made.
  EXPECT_EQ(wordgraph_find_span_arc(first, 3), joined);
  EXPECT_EQ(first.outgoing.size(), 2u);
}

TEST(WordGraph, DoesWithoutWordsThatWereGivenUp) {
  ReadLine line(u"a|b|c");
  WORD_ARC* gone = line.node(1).outgoing.pop_front();
  // The arc has already left its start; it must leave its target as well before it is deleted, or
  // a pointer to it would remain there.
  wordgraph_arc_set_target(*gone, nullptr);
  delete gone;
  EXPECT_EQ(wordgraph_find_span_arc(line.node(0), 3), &line.word(0));
  EXPECT_EQ(wordgraph_find_span_arc(line.node(1), 3), nullptr);
}

TEST(WordGraph, CountsAnewWhenGroupsChanged) {
  ReadLine line(u"ab|c");
  WORD_GRAPH_NODE& node = line.node(0);
  WORD_ARC* joined = wordgraph_find_span_arc(node, 2);
  // A wrong value, so that the test can tell a fresh count from an untouched one.
  joined->span = 9;
  CHAR_RESULT* both = result_init_span(&line.group(0), &line.group(2), {}, 2, 0);
  line.group(0).starting_results.append_at_end(both);
  // Puts a group between a and b, so both the node and the result over the two letters grow from 2
  // groups to 3.
  DLIST_ITERATOR<CHAR_GROUP>(line.groups, &line.group(0)).append(group_init());

  wordgraph_node_reindex(node, line);
  EXPECT_EQ(node.group_count, 3);
  EXPECT_EQ(both->group_count, 3);
  EXPECT_EQ(joined->span, 2);
  EXPECT_EQ(line.word(0).span, 1);

  // Spans stop at 127, however many are asked for.
  EXPECT_EQ(wordgraph_add_arc(node, node, line.node(1), {}, 300)->span, 127);
}

TEST(WordGraph, ClosesOverARemovedNode) {
  ReadLine line(u"a|b|c d");
  WORD_ARC* over_all = wordgraph_find_span_arc(line.node(0), 3);
  wordgraph_add_arc(line.node(0), line.node(1), line.node(2), {}, 2);
  WORD_GRAPH_NODE& removed = line.node(1);
  WORD_GRAPH_NODE& next = line.node(2);
  line.word_positions = {{&line.word(0), nullptr}, {&line.word(1), nullptr}, {&line.word(2), nullptr}};

  // Makes the range of the node empty, so that only the node goes and its letters stay.
  removed.first_group = removed.end_group;
  wordgraph_node_remove(removed, line);
  EXPECT_EQ(line.graph_nodes.size(), 4u);
  EXPECT_EQ(line.node(0).outgoing.size(), 2u);  // the word that ended at the node is gone
  EXPECT_EQ(line.node(0).outgoing.back(), over_all);
  EXPECT_EQ(line.word(0).target, &next);
  EXPECT_EQ(next.incoming.size(), 1u);
  EXPECT_EQ(line.word_positions.size(), 2u);
}

TEST(WordGraph, RemovesTheGroupsOfANodeWithIt) {
  ReadLine line(u"ab cd ef");
  wordgraph_node_remove(line.node(1), line);
  EXPECT_EQ(line.graph_nodes.size(), 3u);
  EXPECT_EQ(line.groups.size(), 6u);
  // The letters c and d went with the break behind them. What is left is ab and ef with their
  // breaks, so ef starts at group 3.
  EXPECT_EQ(line.node(1).first_group, &line.group(3));
  EXPECT_EQ(line.word(0).target, &line.node(1));
}

}  // namespace
}  // namespace tevk
