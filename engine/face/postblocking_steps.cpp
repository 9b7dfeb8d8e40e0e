#include "engine/face/postblocking_steps.h"

namespace tevk {

void run_postcore_steps(ISLIST<POLY_REGN>&, const DLIST<TEXT_SIZE>&, std::span<const LETTER>) {}

}  // namespace tevk
