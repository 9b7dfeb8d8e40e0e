#pragma once
// Cuts rule lines out of outlines.
#include <memory>

#include "engine/lines/line_records.h"

namespace tevk {

class CLUMP;

/// The outlines of the rule between a line and its opposite edge.
DLIST<POLY_BASE> cut_outlines_at_segments(POLY_STEP& outline, SEGMENT_LINE& line, Direction d);

/// The rule line that the cut-out outlines form; null when it is too thick or too slanted for one.
std::unique_ptr<CLUMP> make_line_clump(const SEGMENT_LINE& line, const DLIST<POLY_BASE>& pieces);

struct CutOutlines {
  DLIST<POLY_BASE> dead;        // that carried the lines; kept to undo the cut
  DLIST<POLY_BASE> characters;  // rebuilt from what is left of them
};
/// Takes the lines, each with its opposite edge, out of the outlines.
CutOutlines chsegs(const TOUCHCHAR_WORK& work, DLIST<SEGMENT_LINE>& lines, Direction d, POLY_STEP& outline);

}  // namespace tevk
