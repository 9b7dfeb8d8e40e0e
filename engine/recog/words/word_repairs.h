#pragma once
// Joins and cuts the badly read characters of a word.
namespace tevk {

class POLY_REGN;
class WORD_ARC;
class WORD_CHOICE;

// These answer how many new results there are. The stamp tells the results of one repair from those before.
int repair_marked_entries(WORD_ARC& word, const WORD_CHOICE& reading, int stamp, POLY_REGN& region);
/// Joins narrow neighbours, which may be pieces of one character. The first thing to try with a new word.
int join_narrow_pairs(WORD_ARC& word, const WORD_CHOICE& reading, POLY_REGN& region);

/// Adds choices that stand for any character to bad ones; answers how many.
int add_wildcard_choices(const WORD_CHOICE& reading, POLY_REGN& region);
/// Adds look-alikes; whether there were any.
bool add_word_confusables(WORD_ARC& word, POLY_REGN& region);

}  // namespace tevk
