/*
 * Answers a default result without searching and leaves the choices alone.
 */
#include "engine/chop/state_search.h"

namespace tevk {

SEG_SEARCH_RESULT run_state_search(const WordSpan&, const StateSearch&, SLIST<WORD_CHOICE>&) { return {}; }

}  // namespace tevk
