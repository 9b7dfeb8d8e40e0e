#pragma once
// Words of a batch.
#include "engine/fcon/records.h"

namespace tevk {

/// Marks words of small capitals, and those of single capitals or signs only: their weight can't be told.
void mark_small_capital_words(GALLEY& galley);

/// Makes the galley's words anew, and marks where lines and sentences begin and end.
void build_fcon_words(FCON_STATE& state);

// Neighbours in the line; -1 for none.
int previous_word_in_line(const GALLEY& galley, int word);
int next_word_in_line(const GALLEY& galley, int word);

/// Make a word bold or regular, unless its letters are surely something else: a single such letter is overruled by a
/// second vote.
void word_bold_vote(FCON_WORD& word);
void word_not_bold_vote(FCON_WORD& word);
/// What a letter tells of its word's weight, and how much that counts: below 0 against bold.
struct LetterScore {
  int value;
  int weight;
};
void word_score_decision(FCON_WORD& word, std::span<const LetterScore> letters);
/// Whether most letters of a word of up to four are bold.
bool short_word_bold_test(const FCON_WORD& word);

int word_code_count(const GALLEY& galley, const FCON_WORD& word, uint16_t code);
int word_digit_count(const GALLEY& galley, const FCON_WORD& word);

}  // namespace tevk
