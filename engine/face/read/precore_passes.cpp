#include "engine/face/read/precore_passes.h"

#include "engine/face/viewer/word_view.h"
#include "engine/model/words/word.h"
#include "engine/params/pipeline.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/region_language.h"
#include "engine/recog/words/weak_cells.h"
#include "engine/recog/words/word_grades.h"
#include "engine/recog/words/word_loop.h"
#include "engine/recog/words/word_ranking.h"
#include "engine/recog/words/word_walks.h"
#include "host/base/log.h"

namespace tevk {
namespace {

INT_THRESHOLD precore_done_score{-1824};

/// False when the word has no reading.
bool prerecognize_word(WORD_ARC& word, POLY_REGN& region) {
  const int dictionary_count = rerank_word(word, region, RatingMode::before_word_loop);
  if (word.words.empty()) return false;
  const WORD_CHOICE& top = *word.words.front();
  if (top.pri >= precore_done_score && !is_cut_doubtful(top)) Declare_word_done(word, region, dictionary_count);
  debug_show_word(word, region);
  return true;
}

/// Calls `prepare` for each word whose turn it is, unless it carries one of the flags, and ranks it. One without a
/// reading makes room for the next that begins at its node.
template <class Prepare>
void rank_words(POLY_REGN& region, Flags<ArcFlag> left_out, NodeProgress& progress, Prepare prepare) {
  for (WORD_GRAPH_NODE* node = region.graph_nodes.front(); node;) {
    WORD_ARC* word = current_word(*node);
    if (word && !word->flags.has_any(left_out)) {
      prepare(*word);
      if (!prerecognize_word(*word, region)) {
        wordgraph_remove_arc(word, region);
        continue;
      }
    }
    node = word ? word->target : region.graph_nodes.next_of(node);
    progress.leave_node();
  }
}

void classify_cells(const WORD_ARC& word, POLY_REGN& region) {
  const int font_id = static_cast<int>(word.start->font);
  for (CHAR_GROUP* group : word_groups(word, region)) {
    for (CHAR_RESULT* cell : group->starting_results) {
      if (cell->flags.has_any(Flags(ResultFlag::classified) | ResultFlag::set_by_hand)) continue;
      recognize_piece(*cell, font_id, region, &word);
    }
  }
}

}  // namespace

void postblk_pass(const ISLIST<POLY_REGN>& regions) {
  NodeProgress progress(regions, 30, 5);
  for (POLY_REGN* region : regions) {
    use_region_language(*region);
    rank_words(*region, ArcFlag::fixed, progress, [](WORD_ARC&) {});
    choose_best_words(*region);
    progress.leave_region(*region);
  }
  global_log.trace_point();
}

void precore_classify_pass(const ISLIST<POLY_REGN>& regions) {
  NodeProgress progress(regions, 35, 5);
  for (POLY_REGN* region : regions) {
    use_region_language(*region);
    rank_words(*region, Flags(ArcFlag::fixed) | ArcFlag::done, progress, [region](WORD_ARC& word) {
      classify_cells(word, *region);
      if (coretest_postcore_test) repair_weak_cells(word, *region);
    });
    choose_best_words(*region);
    progress.leave_region(*region);
  }
  global_log.trace_point();
}

}  // namespace tevk
