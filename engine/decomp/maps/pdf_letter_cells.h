#pragma once
#include "engine/decomp/cell_map.h"

namespace tevk {

class CPage;
class PIXELS;

/// What a cell of a page's map holds where a letter of its PDF text lies.
constexpr uint8_t kPdfLetterCell = 0x03;
void mark_pdf_letter_cells(const CPage& page, const CellMap& map);

/// Shows the letters' boxes over the page image in a debug window.
void show_pdf_letters(const PIXELS& image);

}  // namespace tevk
