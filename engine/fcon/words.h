#pragma once
// Words of a batch.
#include "engine/fcon/records.h"

namespace tevk {

/// Makes the galley's words anew, and marks where lines and sentences begin and end.
void build_fcon_words(FCON_STATE& state);
/// The next word from the given letter on; none when no word begins there or later. The letters get its number.
bool build_fcon_word(GALLEY& galley, int number, int& letter, FCON_WORD& word);

// Neighbours in the line; -1 for none.
int previous_word_in_line(const GALLEY& galley, int word);
int next_word_in_line(const GALLEY& galley, int word);

/// Make a word bold or regular, unless its letters are surely something else: a single such letter is overruled by a
/// second vote.
void word_bold_vote(FCON_WORD& word);
void word_not_bold_vote(FCON_WORD& word);
/// Whether most letters of a word of up to four are bold.
bool short_word_bold_test(const FCON_WORD& word);

/// Writes the slant to the word and its letters.
void set_word_slant(GALLEY& galley, int word, SlantState slant);
/// Makes the word upright when its stems say so.
void word_upright_from_stems(GALLEY& galley, int word);

int word_code_count(const GALLEY& galley, const FCON_WORD& word, uint16_t code);
int word_digit_count(const GALLEY& galley, const FCON_WORD& word);

}  // namespace tevk
