#include "engine/decomp/maps/pdf_letter_cells.h"

#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kLetterPen = pen::red;

std::span<const LETTER> pdf_letters(const CPage* page) {
  const CLetterCont* letters = page ? page->GetPdfLetters() : nullptr;
  return letters ? letters->GetText() : std::span<const LETTER>();
}

}  // namespace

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

void show_pdf_letters(const PIXELS& image) {
  auto window = MANWIN::create_window("PDF letters",
                                      {0, 0, static_cast<float>(image.x_size()), static_cast<float>(image.y_size())});
  if (!window) return;
  window->image(0, 0, image);
  window->pen_color(kLetterPen);
  for (const LETTER& letter : pdf_letters(image.get_cpage())) {
    window->rectangle(letter.left, letter.top, static_cast<float>(letter.right()), static_cast<float>(letter.bottom()));
  }
  window->update();
}

}  // namespace tevk
