/*
 * Separates result words that answer to some reference word from noise, and thins the word graph
 * by that verdict. The first pass pairs words still unmatched, strongest link first, and leaves
 * its outcome as the junk flag on word arcs. The second walks a region's graph along arcs flagged
 * as junk or reference and drops the nodes between them, so the flags must be set before it runs.
 */
#include "tools/cgtest/words/noise_words.h"

#include <algorithm>
#include <vector>

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "tools/cgtest/links/char_chain.h"

namespace tevk {
namespace {

void set_noise(const TEST_PAGE& page, const DIFF_SPAN& word, bool on) {
  if (WORD_ARC* arc = page.chars[word.range.start].arc) arc->flags.set(ArcFlag::junk, on);
}

/// A word that stays in the graph whatever else goes.
const WORD_ARC* settled_word(const WORD_GRAPH_NODE& node) {
  for (const WORD_ARC* arc : node.outgoing)
    if (arc->flags.has_any(Flags(ArcFlag::junk) | ArcFlag::reference)) return arc;
  return nullptr;
}

}  // namespace

void mark_noise_words(PAGE_PAIR& words) {
  if (words.reference_spans.empty() || words.result_spans.empty()) return;
  for (DIFF_SPAN& word : words.reference_spans)
    if (word.state == MatchState::unmatched) rank_line_candidates(words, word, words.result_spans);
  // Writes the flag both on and off, so a matched word loses an older mark; the links below may
  // still clear it for unmatched ones.
  for (const DIFF_SPAN& word : words.result_spans) set_noise(*words.result, word, word.state == MatchState::unmatched);

  std::vector<DIFF_LINK> links;
  for (const DIFF_SPAN& word : words.reference_spans) links.insert(links.end(), word.links.begin(), word.links.end());
  // Sorts by weight per reference character: 3 over 4 characters gives 0.75 and goes before 5 over
  // 10 with 0.5.
  std::ranges::stable_sort(links, std::greater(), [](const DIFF_LINK& link) {
    return static_cast<double>(link.weight) / link.owner->range.length();
  });
  for (const DIFF_LINK& link : links) {
    // The states change as links are accepted, so a word joins one pair at most and weaker links
    // to it are passed over.
    if (link.owner->state != MatchState::unmatched || link.other->state != MatchState::unmatched) continue;
    link.owner->state = link.other->state = MatchState::excused;
    set_noise(*words.result, *link.other, false);
  }
}

void remove_doubtful_words(POLY_REGN& region) {
  WORD_GRAPH_NODE* kept = nullptr;
  for (WORD_GRAPH_NODE* node = region.graph_nodes.front(); node && node != region.graph_nodes.back();) {
    if (const WORD_ARC* word = settled_word(*node)) {
      kept = node;
      node = word->target;
      continue;
    }
    // Its line may end with the word before it now.
    if (kept && kept->end_group && node->end_group) {
      Flags<GroupFlag>& flags = kept->end_group->flags;
      if (node->end_group->flags.has(GroupFlag::line_end)) {
        flags.set(GroupFlag::line_end);
        flags.clear(GroupFlag::line_end_in_row);
        // The line of the kept node is closed now; ends of later removed nodes must not be moved
        // to it.
        kept = nullptr;
      } else if (!flags.has(GroupFlag::line_end)) {
        flags.set(GroupFlag::line_end_in_row);
      }
    }
    // Must be fetched before the node is taken out of the list.
    WORD_GRAPH_NODE* next = region.graph_nodes.next_of(node);
    wordgraph_node_remove(*node, region);
    node = next;
  }
}

}  // namespace tevk
