/*
 * Checks how a lone stroke that can be '1' or 'I' gets its reading from the word behind it. The
 * fixture builds a graph of three nodes by hand, with one arc for the stroke and one for the next
 * word. finish() declares an arc done and then learns from it, and the tests differ in the order
 * of the two arcs as well as in what the next word is.
 */
#include "engine/recog/words/word_done.h"

#include <gtest/gtest.h>

#include <utility>

#include "engine/recog/recog_context.h"
#include "tests/engine/recog/search/read_word.h"

namespace tevk {
namespace {

/// A stroke, read as '1' first, and a word behind it.
class LoneStroke : public testing::Test {
 protected:
  LoneStroke() {
    for (WORD_GRAPH_NODE*& node : nodes_) text_.region.graph_nodes.append_at_end(node = new WORD_GRAPH_NODE);
    nodes_[0]->first_group = text_.group(0);
    nodes_[0]->end_group = nodes_[1]->first_group = text_.group(1);
    nodes_[1]->end_group = text_.end;
    stroke_ = wordgraph_add_arc(*nodes_[0], *nodes_[0], *nodes_[1], {}, 1);
    next_ = wordgraph_add_arc(*nodes_[1], *nodes_[1], *nodes_[2], {}, 1);
    CHAR_RESULT& cell = *text_.group(0)->starting_results.front();
    // Each choice of the cell becomes a reading of its own, in the same order, so text() starts
    // out as '1'.
    for (CHOICE* choice : cell.choices) {
      auto* reading = new WORD_CHOICE;
      word_set_entries(*reading, std::array{WORD_ENTRY{&cell, choice}});
      stroke_->words.append_at_end(reading);
    }
    next_->words.append_at_end(new WORD_CHOICE);
  }
  ~LoneStroke() override {
    free_wordgraph_nodes(text_.region.graph_nodes);
    // The model outlives the fixture, so the trees that counted_ took out of it go back for later
    // tests.
    recog_context().model.class_trees_2 = std::move(counted_);
  }
  std::u16string text() const { return stroke_->words.front()->text; }
  void finish(WORD_ARC& word) {
    EXPECT_TRUE(Declare_word_done(word, text_.region, 1));
    learn_from_done_word(word, text_.region);
  }

  ReadWord text_{u"1I", u"a", u"m"};
  std::array<WORD_GRAPH_NODE*, 3> nodes_{};
  WORD_ARC* stroke_ = nullptr;
  WORD_ARC* next_ = nullptr;
  // Nothing tells the strokes themselves apart.
  decltype(COMBINATION_MODEL::class_trees_2) counted_ = std::exchange(recog_context().model.class_trees_2, {});
};

TEST_F(LoneStroke, IsDecidedOnceTheNextWordIsRead) {
  next_->words.front()->dictionary_class = DictionaryClass::post_i;
  finish(*stroke_);
  EXPECT_EQ(text(), u"1");
  finish(*next_);
  EXPECT_EQ(text(), u"I");
  EXPECT_TRUE(stroke_->flags.has(ArcFlag::done));
}

TEST_F(LoneStroke, StaysBesideOtherWords) {
  next_->words.front()->kind = WordKind::system_dictionary;
  finish(*next_);
  finish(*stroke_);
  EXPECT_EQ(text(), u"1");
}

}  // namespace
}  // namespace tevk
