/*
 * Looks at the first arc that leaves each node of a region's word graph. If all its groups are
 * marked as repeating along the row, the word gets a greedily built reading and is flagged as
 * fixed, which the correction of misread words respects by skipping it.
 */
#include "engine/recog/corrections/leader_words.h"

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/search/word_paths.h"

namespace tevk {
namespace {

bool is_leader(const WORD_ARC& word, const POLY_REGN& region) {
  for (const CHAR_GROUP* group : word_groups(word, region)) {
    if (!group->flags.has(GroupFlag::row_repeat)) return false;
  }
  return true;
}

void finish_word(WORD_ARC& word, POLY_REGN& region) {
  std::unique_ptr<WORD_CHOICE> reading = build_greedy_word_choice(span_of(word, region));
  if (!reading) return;
  // The pointer is released because the word's list holds the reading from here on.
  word_list_insert(reading.release(), word.words);
  word.flags.set(ArcFlag::fixed);
}

}  // namespace

void finish_leader_words(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    for (const WORD_GRAPH_NODE* node : region->graph_nodes) {
      WORD_ARC* word = node->outgoing.front();
      if (word && is_leader(*word, *region)) finish_word(*word, *region);
    }
  }
}

}  // namespace tevk
