#pragma once
// Where an outline crosses a straight cut, and the pieces into which it falls there.
#include "engine/model/cuts/outline_cut.h"
#include "engine/model/cuts/outline_segment.h"

namespace tevk {

/// What a cut leaves of outlines on its two sides.
struct SidePieces {
  SLIST<OUTLINE_SEGMENT> left;
  SLIST<OUTLINE_SEGMENT> right;
};

/// Adds the pieces of one outline without its children. False when the cut doesn't lead through it.
bool split_outline_along_line(POLY_STEP& outline, const OutlineCut& cut, SidePieces& pieces);

}  // namespace tevk
