/*
 * Marks the word as done and answers true, whatever the level.
 */
#include "engine/model/words/word.h"
#include "engine/recog/word_loop.h"

namespace tevk {

bool Declare_word_done(WORD_ARC& word, POLY_REGN&, int) {
  word.flags.set(ArcFlag::done);
  return true;
}

}  // namespace tevk
