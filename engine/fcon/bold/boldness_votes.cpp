/*
 * The votes leave a word untouched, and the test rejects every word.
 */
#include "engine/fcon/words.h"

namespace tevk {

void word_bold_vote(FCON_WORD&) {}
void word_not_bold_vote(FCON_WORD&) {}
bool short_word_bold_test(const FCON_WORD&) { return false; }

}  // namespace tevk
