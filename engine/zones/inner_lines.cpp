#include "engine/zones/inner_lines.h"

namespace tevk {

void remove_inner_lines(CPage&) {}

}  // namespace tevk
