/*
 * Consists of one function with an empty body, which leaves both arguments unchanged.
 */
#include "engine/decomp/pdf_letter_cells.h"

namespace tevk {

void mark_pdf_letter_cells(CPage&, const CellMap&) {}

}  // namespace tevk
