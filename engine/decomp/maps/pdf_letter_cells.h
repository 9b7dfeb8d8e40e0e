#pragma once
#include "engine/decomp/cell_map.h"

namespace tevk {

class CPage;
class PIXELS;

/// What a cell of a page's map holds where a letter of its PDF text lies.
constexpr uint8_t kPdfLetterCell = 0x03;
void mark_pdf_letter_cells(const CPage& page, const CellMap& map);

/// Widens a box by those rectangles that lie on another one, but for the one that it began with.
struct RectMerge {
  I2BOX own;
  I2BOX target;
  I2BOX joined = {};
};
void merge_overlapping_rect(const I2BOX& rect, RectMerge& merge);

// Over the page image in a debug window: the letters, and the words that they make.
void show_pdf_letters(const PIXELS& image);
void show_pdf_letter_rects(const PIXELS& image);

}  // namespace tevk
