/*
 * Both functions have empty bodies, so calling them changes nothing.
 */
#include "engine/blocking/pitch/fixed_pitch.h"

namespace tevk {

void detect_fixed_pitch(PitchMode, const ISLIST<POLY_REGN>&, int) {}
void log_region_pitch_bins(const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
