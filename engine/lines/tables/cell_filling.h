#pragma once
#include "engine/lines/cutting/removal_attempt.h"

namespace tevk {

class POLY_REGN;

/// Whether a piece is the outline itself, which needn't be looked at again.
bool roughly_equal_outlines(const POLY_BASE& outline, const POLY_BASE& piece);

/// An outline whose rules form cells, and what it falls into.
struct RuledParts {
  DLIST_ITERATOR<POLY_BASE>& at;  // on the outline
  DLIST<POLY_BASE>& inside;
  DLIST<POLY_BASE>& characters;
  DLIST<POLY_BASE> equal;  // pieces that are the outline itself
};

/// Deletes what is left of the junctions between the rules. `table`: false for a single box.
void drop_junctions(const DLIST<CLUMP>& rules, const DLIST<POLY_BASE>& cells, DLIST<POLY_BASE>& pieces);

/// Puts the cells, or the table with them, before the outline, and all that lies in them into them. Lines in the cells
/// are removed as well.
void fill_cells(TOUCHCHAR_WORK& work, const LineSeparation& separation, POLY_REGN* table, DLIST<POLY_BASE>& cells,
                RuledParts& parts);

}  // namespace tevk
