#include "engine/recog/costs.h"
#include "engine/recog/word_ranking.h"

namespace tevk {

int word_choice_total(WORD_CHOICE& word) { return word.score = word.cls + word.pri; }
void word_choice_cost(WORD_CHOICE&, const POLY_REGN&) {}
SC_WORD split_choices_by_source(const WORD_ARC&) { return {}; }
void prefer_tall_letter_reading(SLIST<WORD_CHOICE>&, FollowingWord) {}

}  // namespace tevk
