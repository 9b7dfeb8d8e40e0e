/*
 * Answers no to both tests and gives the front of the list for any source, without looking at the
 * source of that choice.
 */
#include "engine/recog/costs.h"

namespace tevk {

bool choices_agree(const CHOICE*, const CHOICE*) { return false; }
bool amm_is_decisive(const CHAR_RESULT&) { return false; }
CHOICE* first_choice_of_source(const SLIST<CHOICE>& choices, CHOICE_SOURCE) { return choices.front(); }
CHOICE* first_real_choice_of_source(const SLIST<CHOICE>& choices, CHOICE_SOURCE) { return choices.front(); }

}  // namespace tevk
