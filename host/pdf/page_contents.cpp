/*
 * Works out upright boxes: around a picture that may be turned, and around a box of the document
 * once the matrix has placed it on the page.
 */
#include "host/pdf/page_contents.h"

#include <mupdf/fitz.h>

namespace tevk {

PdfBox DrawnPicture::box() const {
  // Compares all four corners, as a turn or flip changes which is leftmost.
  const auto [left, right] = std::ranges::minmax(corners, {}, &F4COORD::x);
  const auto [top, bottom] = std::ranges::minmax(corners, {}, &F4COORD::y);
  return {left.x, top.y, right.x, bottom.y};
}

PdfBox PageContents::placed(const PdfBox& box) const {
  const fz_matrix to_page{matrix[0], matrix[1], matrix[2], matrix[3], matrix[4], matrix[5]};
  const fz_rect rect = fz_transform_rect({box.left, box.top, box.right, box.bottom}, to_page);
  return {rect.x0, rect.y0, rect.x1, rect.y1};
}

}  // namespace tevk
