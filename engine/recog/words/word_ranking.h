#pragma once
// The readings of a word: found by several searches, scored by what the searches agree on, and kept in order.
#include "engine/model/words/word.h"
#include "engine/recog/corrections/one_or_i.h"
#include "engine/recog/words/word_costs.h"
#include "engine/recog/words/word_junk.h"
#include "engine/recog/words/word_sources.h"

namespace tevk {

/// When a word is ranked; the scores differ.
enum class RatingMode { before_word_loop, in_word_loop, after_word_loop };

/// Finds and ranks the word's readings anew. Answers how many of them dictionaries accept; -1 when there is none at
/// all.
int rerank_word(WORD_ARC& word, POLY_REGN& region, RatingMode mode, PieceTransitions piece_transitions = {});

/// Which of the model's word trees scores the readings.
int word_tree_number(RatingMode mode, const SC_WORD& readings);
/// Scores the readings by how far the searches agree.
void rate_source_word_choices(const SC_WORD& readings, RatingMode mode, const WORD_ARC& word, const POLY_REGN& region);
/// Puts those first that score best.
void sort_word_choices(SLIST<WORD_CHOICE>& readings);

}  // namespace tevk
