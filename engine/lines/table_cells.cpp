/*
 * Builds no cells: gives a null table and leaves the lists unchanged.
 */
#include "engine/lines/table_cells.h"

namespace tevk {

POLY_REGN* build_table_cells(const I2BOX&, DLIST<CLUMP>&, DLIST<POLY_BASE>&, bool) { return nullptr; }
void build_box_cell(POLY_STEP&, DLIST<CLUMP>&, DLIST<POLY_BASE>&) {}

}  // namespace tevk
