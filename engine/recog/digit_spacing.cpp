/*
 * Gives a digit pitch of 0 for whatever it is asked.
 */
#include "engine/recog/pair_spacing.h"

namespace tevk {

float digit_pitch_for_word(const POLY_REGN&, int, int) { return 0; }

}  // namespace tevk
