#pragma once
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CLUMP;

/// Joins a line to one that it continues; its members then belong to that one. False when there is none.
bool connect_line_clumps(CLUMP& line, DLIST<CLUMP>& lines);

/// Joins lines of one list whose ends meet.
void join_collinear_clumps(DLIST<CLUMP>& lines);

/// Whether the middle between two points lies on one of the lines that go their way.
bool lies_on_line(F4COORD start, F4COORD end, const DLIST<CLUMP>& lines);

}  // namespace tevk
