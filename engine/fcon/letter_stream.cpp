#include "engine/fcon/letter_stream.h"

namespace tevk {

LETTER_STREAM Letter2CPS(const CPage&) { return {}; }

}  // namespace tevk
