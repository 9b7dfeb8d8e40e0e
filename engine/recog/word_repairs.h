#pragma once
// Finds the badly read characters of a word, and joins or cuts them.
namespace tevk {

class POLY_REGN;
class WORD_ARC;
class WORD_CHOICE;

void clear_entry_marks(const WORD_CHOICE& reading);

/// How a word's characters look: -1 all good, 0 some doubtful, otherwise how many are bad.
int grade_word_entries(WORD_ARC& word, const WORD_CHOICE& reading, POLY_REGN& region);
int verify_entry_grades(WORD_ARC& word, const WORD_CHOICE& reading, POLY_REGN& region);

/// Marks characters without a reading; answers how many.
int mark_junk_entries(WORD_ARC& word, const WORD_CHOICE& reading);

// These answer how many new results there are.
int repair_marked_entries(WORD_ARC& word, const WORD_CHOICE& reading, int stamp, POLY_REGN& region);
int join_narrow_pairs(WORD_ARC& word, const WORD_CHOICE& reading, POLY_REGN& region);

/// Adds choices that stand for any character to bad ones; answers how many.
int add_wildcard_choices(WORD_ARC& word, const WORD_CHOICE& reading, POLY_REGN& region);
/// Adds look-alikes; whether there were any.
bool add_word_confusables(WORD_ARC& word, POLY_REGN& region);

}  // namespace tevk
