#include "engine/recog/search/best_word_path.h"

#include <algorithm>
#include <limits>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/params/recog.h"
#include "engine/recog/corrections/one_or_i.h"

namespace tevk {
namespace {

// What a word of the dictionary costs, and in addition each break inside it.
INT_THRESHOLD wordpath_dict_cost{-150000};
INT_THRESHOLD wordpath_dict_space_cost{-300000};

/// The score of nodes before the first one.
constexpr double kOutside = -std::numeric_limits<double>::infinity();

bool is_break(const WORD_ENTRY& entry) { return entry.result->first_group->space_kind != BreakKind::none; }

double path_score(const WORD_CHOICE& word) {
  if (word.kind != WordKind::system_dictionary) return word.pri;
  const auto breaks = static_cast<double>(std::ranges::count_if(word.entries, is_break));
  return word.pri - breaks * wordpath_dict_space_cost - wordpath_dict_cost;
}

/// Finds the best way to a node from those before it. One that no word reaches is as good as the node before.
void find_way_to(WORD_GRAPH_NODE& node, const WORD_GRAPH_NODE& before) {
  node.path_arc = nullptr;
  node.path_score = before.path_score;
  for (WORD_ARC* arc : node.incoming) {
    if (arc->words.empty() || arc->start->path_score == kOutside) continue;
    const double score = arc->start->path_score + path_score(*arc->words.front());
    if (node.path_arc && score <= node.path_score) continue;
    node.path_score = score;
    node.path_arc = arc;
  }
}

/// A lone 'I' or '1' is read anew when it is known what stands behind it.
void settle_lone_i(WORD_ARC& word, const WORD_CHOICE& next) {
  if (!wordpath_i_vote || !word_is_lone_I_or_1(*word.words.front())) return;
  const bool goes_with_i = next.dictionary_class == DictionaryClass::post_i;
  prefer_tall_letter_reading(word.words, goes_with_i ? FollowingWord::goes_with_i : FollowingWord::other);
}

}  // namespace

WORD_POS_ARRAY best_word_path(WORD_GRAPH_NODE* first, WORD_GRAPH_NODE* last, POLY_REGN& region) {
  if (!first || first == last) return {};
  const DLIST<WORD_GRAPH_NODE>& nodes = region.graph_nodes;
  for (WORD_GRAPH_NODE* node = nodes.previous_of(first); node; node = nodes.previous_of(node)) {
    node->path_score = kOutside;
  }
  first->path_score = 0;
  first->path_arc = nullptr;
  for (WORD_GRAPH_NODE* node = first; node != last;) {
    WORD_GRAPH_NODE* next = nodes.next_of(node);
    find_way_to(*next, *node);
    node = next;
  }

  WORD_POS_ARRAY path;
  for (WORD_GRAPH_NODE* node = last; node != first;) {
    WORD_ARC* word = node->path_arc;
    if (word) {
      if (!path.empty()) settle_lone_i(*word, *path.back().choice);
      path.push_back({word, word->words.front()});
    }
    node = word ? word->start : nodes.previous_of(node);
  }
  std::ranges::reverse(path);
  return path;
}

}  // namespace tevk
