/*
 * Both functions set the language of a region, rerank its words and then choose the best ones,
 * either for all words of one region or for selected words of all regions.
 */
#include "engine/recog/words/reranking.h"

#include "engine/recog/language_setup.h"
#include "engine/recog/words/word_junk.h"
#include "engine/recog/words/word_ranking.h"
#include "engine/recog/words/word_walks.h"

namespace tevk {

void rebuild_region_words(POLY_REGN& region) {
  set_recognition_language(region.language);
  for_all_words(region, [&region](WORD_ARC& word) { rerank_word(word, region, RatingMode::after_word_loop); });
  choose_best_words(region);
}

void rerate_words_after_fix(const ISLIST<POLY_REGN>& regions) {
  // Measured once before anything is reranked, so that all regions are judged by the same value.
  const float noise = page_noise(regions);
  NodeProgress progress(regions, 85, 15);
  for (POLY_REGN* region : regions) {
    set_recognition_language(region->language);
    for (const WORD_GRAPH_NODE* node : region->graph_nodes) {
      for (WORD_ARC* word : node->outgoing) {
        // A fixed word keeps its readings although it is marked, unless it has none at all.
        const bool is_marked = word->flags.has(ArcFlag::rerank) && !word->flags.has(ArcFlag::fixed);
        if (is_marked || word->words.empty()) rerank_word(*word, *region, RatingMode::after_word_loop);
      }
      progress.leave_node();
    }
    choose_best_words(*region);
    // Junk is rated by word position, so this follows the choice of the best words.
    for (std::size_t i = 0; i < region->word_positions.size(); ++i) {
      rate_word_entry_junk(*region, static_cast<int>(i), noise);
    }
  }
}

}  // namespace tevk
