/*
 * Changes no marks and answers 0 throughout, which for grade_word_entries means some doubtful
 * characters, and for mark_junk_entries none marked.
 */
#include "engine/recog/word_repairs.h"

namespace tevk {

void clear_entry_marks(const WORD_CHOICE&) {}
int grade_word_entries(WORD_ARC&, const WORD_CHOICE&, POLY_REGN&) { return 0; }
int verify_entry_grades(WORD_ARC&, const WORD_CHOICE&, POLY_REGN&) { return 0; }
int mark_junk_entries(WORD_ARC&, const WORD_CHOICE&) { return 0; }

}  // namespace tevk
