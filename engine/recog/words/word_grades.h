#pragma once
// How well the characters of a word are read, and which of them are to be cut or joined.
#include "engine/model/groups/choice.h"

namespace tevk {

class CHAR_RESULT;
class WORD_ARC;
class WORD_CHOICE;

/// 0 good to 3 bad. The more a word has failed, the more is let pass.
int choice_grade(const CHOICE& choice, int failed_level, const CHAR_RESULT& result);

/// Whether a character of the reading is rather several, or a part of one.
bool is_cut_doubtful(const WORD_CHOICE& reading);

/// A mark in place of a character: a reject, or a part of one.
bool is_junk_code(char16_t code);
/// Narrow signs and letters, which pieces of others pass for, and very wide ones.
bool is_narrow_code(char16_t code);

void clear_entry_marks(const WORD_CHOICE& reading);

// These mark results to be cut, joined or both. They answer how many are bad; 0 when some are doubtful and -1 when all
// are good.
int grade_word_entries(const WORD_ARC& word, const WORD_CHOICE& reading);
/// Looks again at those that are marked, and takes marks back.
int verify_entry_grades(const WORD_ARC& word, const WORD_CHOICE& reading);

/// Marks characters without a good reading; answers how many.
int mark_junk_entries(const WORD_ARC& word, const WORD_CHOICE& reading);

}  // namespace tevk
