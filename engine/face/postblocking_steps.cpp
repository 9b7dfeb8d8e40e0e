/*
 * Leaves the regions, tree, sizes and letters as they are.
 */
#include "engine/face/postblocking_steps.h"

namespace tevk {

void run_postcore_steps(ISLIST<POLY_REGN>&, DLIST<POLY_BASE>&, DLIST<TEXT_SIZE>&, std::span<const LETTER>) {}

}  // namespace tevk
