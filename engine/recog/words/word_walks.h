#pragma once
// How the stages of word recognition go through the words of a page. A cancelled run ends between two words, by
// throwing `RunCancelled`.
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/run/run_state.h"

namespace tevk {

/// The word whose turn it is at a node: the last of those that begin there. Null when it has none left.
inline WORD_ARC* current_word(const WORD_GRAPH_NODE& node) { return node.outgoing.back(); }

/// From word to word, each beginning where the one before it ends.
template <class Visit>
void for_current_words(POLY_REGN& region, Visit visit) {
  for (WORD_GRAPH_NODE* node = region.graph_nodes.front(); node;) {
    end_if_cancelled();
    WORD_ARC* word = current_word(*node);
    if (word) visit(*word);
    node = word ? word->target : region.graph_nodes.next_of(node);
  }
}

/// All words of the region, whichever are taken.
template <class Visit>
void for_all_words(const POLY_REGN& region, Visit visit) {
  for (const WORD_GRAPH_NODE* node : region.graph_nodes) {
    for (WORD_ARC* word : node->outgoing) {
      end_if_cancelled();
      visit(*word);
    }
  }
}

/// Finds out anew which words of the region are taken.
void choose_best_words(POLY_REGN& region);

/// How many specks there are for each character in the dirtiest region.
float page_noise(const ISLIST<POLY_REGN>& regions);

/// The nodes of all word graphs: what progress is measured by.
int page_word_count(const ISLIST<POLY_REGN>& regions);

/// Tells the host how far a walk through all nodes of a page is.
class NodeProgress {
 public:
  /// The walk takes the progress from `start` percent on by `share`.
  NodeProgress(const ISLIST<POLY_REGN>& regions, int start, int share)
      : total_(page_word_count(regions)), start_(start), share_(share) {}

  // To be called behind each node, and behind each region.
  void leave_node() { reach(reached_ + 1); }
  void leave_region(const POLY_REGN& region);

 private:
  void reach(int node);

  int total_;
  int start_;
  int share_;
  int reached_ = 0;
  int of_left_regions_ = 0;
};

}  // namespace tevk
