/*
 * Keeps readings in their present order; rerank_word answers -1 for an empty list, otherwise 0.
 */
#include "engine/recog/word_ranking.h"

namespace tevk {

int rerank_word(WORD_ARC& word, POLY_REGN&, RatingMode, std::string_view) { return word.words.empty() ? -1 : 0; }
void rate_source_word_choices(const SC_WORD&, RatingMode, const WORD_ARC&, const POLY_REGN&) {}
void sort_word_choices(SLIST<WORD_CHOICE>&) {}

}  // namespace tevk
