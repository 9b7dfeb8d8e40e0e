#pragma once
#include "engine/lines/line_records.h"

namespace tevk {

class CLUMP;
class POLY_REGN;

/// Finds the cells that a grid of rules forms; the rules become cell sides, and the order of the list changes. Answers
/// the table's region, or null. `crowded`: the vertical sides may be short, as in a low table with many small pieces.
POLY_REGN* build_table_cells(const I2BOX& box, DLIST<CLUMP>& rules, DLIST<POLY_BASE>& cells, bool crowded);

/// The same for a single box.
void build_box_cell(POLY_STEP& outline, DLIST<CLUMP>& rules, DLIST<POLY_BASE>& cells);

}  // namespace tevk
