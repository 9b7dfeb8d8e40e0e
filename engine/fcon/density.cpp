#include "engine/fcon/bold.h"

namespace tevk {

void CBold::classifyByDensity() {}

}  // namespace tevk
