#include "engine/blocking/line_baseboxes.h"

namespace tevk {

void restore_underlines(BlockingPage&) {}

}  // namespace tevk
