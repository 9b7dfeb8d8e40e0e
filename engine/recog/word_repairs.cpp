/*
 * Repairs nothing: the counts are 0 and add_word_confusables answers false, so callers see no new
 * results or choices.
 */
#include "engine/recog/word_repairs.h"

namespace tevk {

int repair_marked_entries(WORD_ARC&, const WORD_CHOICE&, int, POLY_REGN&) { return 0; }
int join_narrow_pairs(WORD_ARC&, const WORD_CHOICE&, POLY_REGN&) { return 0; }
int add_wildcard_choices(WORD_ARC&, const WORD_CHOICE&, POLY_REGN&) { return 0; }
bool add_word_confusables(WORD_ARC&, POLY_REGN&) { return false; }

}  // namespace tevk
