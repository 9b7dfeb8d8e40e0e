/*
 * Changes no result, and tells callers that no alternative was added.
 */
#include "engine/recog/choice_combination.h"

namespace tevk {

void resolve_confusable_choices(CHAR_RESULT&, const WORD_ARC*, int, POLY_REGN&) {}
bool add_confusable_alternatives(CHAR_RESULT&, int, POLY_REGN&) { return false; }

}  // namespace tevk
