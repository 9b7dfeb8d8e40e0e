#pragma once
#include "engine/colour/text/foreground.h"

namespace tevk {

/// Gives the cells of all tables the colour of their ground; white ones get none where the table is white.
void table_cell_colours(CForeground& page);
/// The same without colours: cells are black or white.
void table_cells_in_black_and_white(CPage& page, const CImage& ink);

/// The table cell that a letter stands in; null for none.
const CELL_INFO* cell_of(const CPage& page, const LETTER& letter);
/// Whether a letter is light on dark, as its cell tells, or else its zone.
bool reads_inverse(const CPage& page, const CImage& ink, const LETTER& letter);

}  // namespace tevk
