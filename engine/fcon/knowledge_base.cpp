/*
 * Does nothing with the letter it gets and leaves it unchanged.
 */
#include "engine/fcon/bold.h"

namespace tevk {

void CBold::testLetterByKnowledgeBase(FCON_LETTER&) {}

}  // namespace tevk
