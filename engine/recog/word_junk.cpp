/*
 * Leaves the region's words unmarked, whatever the position and noise.
 */
#include "engine/recog/word_junk.h"

namespace tevk {

void rate_word_entry_junk(POLY_REGN&, int, float) {}

}  // namespace tevk
