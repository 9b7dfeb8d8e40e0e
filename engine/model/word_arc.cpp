/*
 * Frees words and arcs: deleting an arc runs its destructor, which frees the readings it owns.
 */
#include "engine/model/word.h"

namespace tevk {

WORD_ARC::~WORD_ARC() { word_list_clear(words); }

void word_list_clear(SLIST<WORD_CHOICE>& list) {
  while (WORD_CHOICE* word = list.pop_front()) delete word;
}

void wordgraph_arc_list_clear(SLIST<WORD_ARC>& arcs) {
  while (WORD_ARC* arc = arcs.pop_front()) delete arc;
}

}  // namespace tevk
