#pragma once
// Separates rule lines from the characters and frames that touch them.
#include "engine/lines/line_records.h"
#include "host/base/flags.h"

namespace tevk {

class CLUMP;
struct CONTOUR_OPTIONS;

enum class RemovalMode : uint32_t {
  horizontal_only = 0x2,
  vertical_only = 0x4,
  all_outlines = 0x8,  // also those that don't look like lines
  table_form = 0x10,   // many small cells: tiny outlines are left alone, loose pieces dissolved
  no_text_tests = 0x20,
  pdf_underline = 0x40,  // the whole outline is one line
  keep_characters = 0x80,
  searched_only = 0x200,  // remove no other lines than those given
};

/// Marks of outlines while lines are removed from them.
constexpr ShapeFlag kMarked = ShapeFlag::regular;                      // for a moment
constexpr ShapeFlag kSeparatorPiece = static_cast<ShapeFlag>(1 << 2);  // may be a rule between columns
constexpr ShapeFlag kDissolved = static_cast<ShapeFlag>(1 << 3);       // gives way to what it holds in the end

struct LineSeparation {
  Flags<RemovalMode> mode;
  SegmentLines* unused_lines = nullptr;      // gets the edges that made no line
  DLIST<CLUMP>* searched = nullptr;          // for `searched_only`
  const CONTOUR_OPTIONS* options = nullptr;  // null: the tuned ones
};

/// Takes the rule lines out of the outlines of a list and everything below them. The enclosing regions get them as
/// clumps; their outlines stay in the tree, marked as line parts.
void separate_touching_lines(const PIXELS& image, DLIST<POLY_BASE>& nodes, const LineSeparation& separation);
/// The same with the work record of a separation that is under way.
void separate_lines_in_list(TOUCHCHAR_WORK& work, DLIST<POLY_BASE>& nodes, const LineSeparation& separation);

}  // namespace tevk
