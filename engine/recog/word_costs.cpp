/*
 * Stores cls plus pri as the reading's score; word_choice_cost changes nothing.
 */
#include "engine/recog/word_costs.h"

#include "engine/model/words/word.h"

namespace tevk {

int word_choice_total(WORD_CHOICE& reading) { return reading.score = reading.cls + reading.pri; }
void word_choice_cost(WORD_CHOICE&) {}

}  // namespace tevk
