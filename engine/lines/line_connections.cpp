#include "engine/lines/line_connections.h"

namespace tevk {

bool connect_line_clumps(CLUMP&, DLIST<CLUMP>&) { return false; }

}  // namespace tevk
