#include "engine/blocking/orientation.h"

namespace tevk {

bool auto_orient(BlockingPage&) { return false; }

}  // namespace tevk
