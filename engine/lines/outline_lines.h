#pragma once
#include "engine/lines/line_removal.h"

namespace tevk {

/// Puts the rule lines and characters that an outline consists of in its place. The iterator then stands on what
/// followed the outline, in either case.
void analyse_lines(TOUCHCHAR_WORK& work, DLIST_ITERATOR<POLY_BASE>& outline, const LineSeparation& separation);

}  // namespace tevk
