/*
 * Puts the letters of a page's PDF text on a cell map and shows them in debug windows. Marking and
 * drawing both get the letters from pdf_letters, which answers with an empty span when there is no
 * page or no letter container, so callers just loop over nothing. The two show functions only
 * build a list of boxes and leave the window to show_boxes.
 */
#include "engine/decomp/maps/pdf_letter_cells.h"

#include <span>
#include <string_view>
#include <vector>

#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

std::span<const LETTER> pdf_letters(const CPage* page) {
  const CLetterCont* letters = page ? page->GetPdfLetters() : nullptr;
  return letters ? letters->GetText() : std::span<const LETTER>();
}

// Draws frames alone, as the brush is off, so that the image stays visible inside the boxes.
// Without a window nothing is drawn.
void show_boxes(const PIXELS& image, std::span<const I2BOX> boxes, std::string_view caption, int colour) {
  const auto window = MANWIN::create_over(image, caption);
  if (!window) return;
  window->pen_color(colour);
  window->brush_color(pen::none);
  for (const I2BOX& box : boxes) window->rectangle(box.left, box.top, box.right, box.bottom);
  window->update();
}

}  // namespace

// Letter positions are turned into cells with no origin taken off, so the map has to start at the
// page's top left corner. The mark is added to what a cell already holds.
void mark_pdf_letter_cells(const CPage& page, const CellMap& map) {
  for (const LETTER& letter : pdf_letters(&page)) {
    const CellSpan columns = covered_cells(letter.left, letter.right());
    const CellSpan rows = covered_cells(letter.top, letter.bottom());
    for (int row = rows.first; row < std::min(rows.end, map.height()); ++row) {
      for (int column = columns.first; column < std::min(columns.end, map.width()); ++column) {
        map.row(row)[column] |= kPdfLetterCell;
      }
    }
  }
}

void merge_overlapping_rect(const I2BOX& rect, RectMerge& merge) {
  constexpr int kLeastOverlap = 5;  // pixels, in one direction
  const I2BOX& own = merge.own;
  const bool is_other =
      rect.left != own.left && rect.top != own.top && rect.right != own.right && rect.bottom != own.bottom;
  const int overlap = std::max(rect.h_overlap(merge.target), rect.v_overlap(merge.target));
  if (is_other && overlap >= kLeastOverlap) merge.joined |= rect;
}

void show_pdf_letters(const PIXELS& image) {
  std::vector<I2BOX> boxes;
  for (const LETTER& letter : pdf_letters(image.get_cpage())) boxes.push_back(letter.box());
  show_boxes(image, boxes, "PDF letters", pen::red);
}

void show_pdf_letter_rects(const PIXELS& image) {
  std::vector<I2BOX> boxes;
  for (const LETTER& letter : pdf_letters(image.get_cpage())) {
    // A letter with spaces counted starts a new box, and so does the first letter, since back()
    // needs an element. Counts of 0, 0, 1, 0 give two boxes of two letters.
    if (letter.space_count > 0 || boxes.empty()) boxes.emplace_back();
    boxes.back() |= letter.box();
  }
  show_boxes(image, boxes, "PDF letter rects from P4", pen::gold);
}

}  // namespace tevk
