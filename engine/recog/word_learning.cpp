/*
 * Learns nothing from the word; word and region stay unchanged.
 */
#include "engine/recog/classification.h"

namespace tevk {

void learn_from_word(WORD_ARC&, POLY_REGN&) {}

}  // namespace tevk
