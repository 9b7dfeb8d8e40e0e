#pragma once
#include "engine/lines/line_removal.h"
#include "engine/model/outlines/clump.h"

namespace tevk {

/// What becomes of an outline when rule lines are cut from it.
struct RemovedLines {
  DLIST<POLY_BASE> lines;       // outlines of the rules
  DLIST<POLY_BASE> characters;  // what is left
  DLIST<POLY_BASE> inside;      // holes, with what they hold
  DLIST<CLUMP> clumps;          // those of earlier attempts on the same outline are extended
};

struct RemovalAttempt {
  Direction direction = EAST;
  bool halve_length = false;  // take lines of half the usual length
  int max_min_length = 0;     // the least length is never above this; 0: no limit
};

/// Cuts the lines of one direction out of an outline. Answers how many there were; 0 when there were none or the
/// outline would have fallen apart, and it is then as before.
int attempt_line_removal(TOUCHCHAR_WORK& work, POLY_STEP& outline, const RemovalAttempt& attempt,
                         const LineSeparation& separation, SegmentLines& lines, RemovedLines& removed);

}  // namespace tevk
