#pragma once
#include "host/base/list.h"

namespace tevk {

class CLUMP;

/// Joins a line to one that it continues; its members then belong to that one. False when there is none.
bool connect_line_clumps(CLUMP& line, DLIST<CLUMP>& lines);

}  // namespace tevk
