/*
 * Answers an empty list of steps, whatever the vector.
 */
#include "engine/chop/chain_closing.h"

namespace tevk {

std::vector<uint8_t> line_steps(I2COORD) { return {}; }

}  // namespace tevk
