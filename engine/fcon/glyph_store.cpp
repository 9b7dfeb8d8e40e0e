#include "engine/fcon/letter_stream.h"

namespace tevk {

void setTemplIdx2CPS(const CImage&, LETTER_STREAM&) {}

}  // namespace tevk
