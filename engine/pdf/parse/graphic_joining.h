#pragma once
// Graphics that belong together become one.
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;

/// Joins graphics, and boxes of them, that stand close to each other with nothing else between them.
void join_graphics(DLIST<POLY_BASE>& nodes);
/// Takes rule lines that lie in a graphic, or close above it, into it.
void attach_lines_to_graphics(DLIST<POLY_BASE>& nodes);

}  // namespace tevk
