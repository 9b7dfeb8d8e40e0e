/*
 * Leaves the result's votes unchanged, so calling it has no effect.
 */
#include "engine/recog/look_alikes.h"

namespace tevk {

void refresh_source_votes(CHAR_RESULT&) {}

}  // namespace tevk
