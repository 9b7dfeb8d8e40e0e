/*
 * Leaves regions, lines and groups as they are, whichever function is called.
 */
#include "engine/recog/word_building.h"

namespace tevk {

void vote_spacing(const ISLIST<POLY_REGN>&) {}
void build_words_plain(const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
