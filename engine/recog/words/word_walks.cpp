/*
 * Measures the regions of a page and turns a walk through their word graphs into progress for the
 * host; a region's best path runs from its first node to its last.
 */
#include "engine/recog/words/word_walks.h"

#include <algorithm>

#include "engine/recog/search/best_word_path.h"

namespace tevk {

void choose_best_words(POLY_REGN& region) {
  region.word_positions = best_word_path(region.graph_nodes.front(), region.graph_nodes.back(), region);
}

float page_noise(const ISLIST<POLY_REGN>& regions) {
  float most = 0;
  for (const POLY_REGN* region : regions) most = std::max(most, region->speck_share);
  return most;
}

int page_word_count(const ISLIST<POLY_REGN>& regions) {
  std::size_t count = 0;
  for (const POLY_REGN* region : regions) count += region->graph_nodes.size();
  return static_cast<int>(count);
}

// Makes up for nodes that the walk passed over: after 4 of 10 nodes in the first region,
// `reached_` jumps to 10.
void NodeProgress::leave_region(const POLY_REGN& region) {
  of_left_regions_ += static_cast<int>(region.graph_nodes.size());
  reach(of_left_regions_);
}

// With a start of 20, a share of 30 and 15 of 60 nodes, this reports 27.
void NodeProgress::reach(int node) {
  reached_ = std::min(node, total_);
  report_progress(total_ > 0 ? start_ + share_ * reached_ / total_ : start_ + share_);
  end_if_cancelled();
}

}  // namespace tevk
