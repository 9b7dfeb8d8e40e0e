#pragma once
#include "engine/decomp/cell_map.h"

namespace tevk {

class CPage;

/// Sets both low bits of the cells that letters of the page's PDF text cover.
void mark_pdf_letter_cells(CPage& page, const CellMap& map);

}  // namespace tevk
