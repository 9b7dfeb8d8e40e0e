#include "engine/fcon/bold/bold.h"

namespace tevk {

void CBold::classifyByDensity() {}

}  // namespace tevk
