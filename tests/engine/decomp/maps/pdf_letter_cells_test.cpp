/*
 * Marks the cells under the letters of a PDF page in a class map. The same map is used twice: it
 * must stay empty while the page has no PDF data, and show the letters once the page has been
 * given them.
 */
#include "engine/decomp/maps/pdf_letter_cells.h"

#include <gtest/gtest.h>

#include "host/page/page.h"
#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

LETTER letter_at(int x, int y, int width, int height) {
  LETTER letter;
  letter.left = static_cast<uint16_t>(x);
  letter.top = static_cast<uint16_t>(y);
  letter.width = static_cast<uint16_t>(width);
  letter.height = static_cast<uint16_t>(height);
  return letter;
}

TEST(PdfLetterCellsTest, LettersCoverTheirCellsWithoutTheFringe) {
  auto info = std::make_unique<PdfPageInfo>();
  info->letters.AddLetter(letter_at(16, 0, 6, 7));
  // Pixel 15 is the last of column 1, and this single pixel doesn't count. On the right, 35
  // reaches into column 4, which does.
  info->letters.AddLetter(letter_at(15, 16, 20, 18));    // from column 2 to 4
  info->letters.AddLetter(letter_at(40, 24, 100, 100));  // leaves the map
  CPage page;
  PictureMap map(Picture(5, "......."));
  mark_pdf_letter_cells(page, map.maps().classes);
  EXPECT_EQ(map.picture(), Picture(5, ".......")) << "a page without PDF letters";

  // Has to be set before the page takes over the data, as the pointer is empty after the move.
  info->textual = true;
  page.SetPdfInfo(std::move(info));
  mark_pdf_letter_cells(page, map.maps().classes);
  EXPECT_EQ(map.picture(), (Picture{"..l....", ".......", "..lll..", "..lllll", "..lllll"}));
}

}  // namespace
}  // namespace tevk
