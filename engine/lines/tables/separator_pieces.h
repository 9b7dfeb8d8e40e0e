#pragma once
#include "engine/lines/line_removal.h"

namespace tevk {

struct RuledOutline {
  const POLY_STEP& outline;
  int resolution;
  int removed;  // rules that were cut from it
  bool is_frame;
};

/// Marks what stands upright between the upper and the lower rule of a table as possible rules between its columns.
void mark_comb_separators(const RuledOutline& table, const DLIST<CLUMP>& rules, DLIST<POLY_BASE>& pieces,
                          Flags<RemovalMode> mode);

}  // namespace tevk
