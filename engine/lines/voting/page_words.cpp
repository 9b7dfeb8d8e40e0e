/*
 * Collects the boxes of a page's words, none if it has fewer than two letters, and the least side
 * that a box needs to count as a word.
 */
#include "engine/lines/voting/page_words.h"

#include "host/page/letter_order.h"
#include "host/page/page.h"

namespace tevk {

PageWords words_of_page(CPage& page) {
  constexpr double kLeastSide = 1.2, kInch = 25.4;  // mm
  const CImage& image = *page.GetImage(kBilevelImage);
  const double resolution = (image.x_resolution() + image.y_resolution()) * 0.5;
  // At 300 dpi 1.2 mm are 14 pixels; on a textual PDF no box is too small.
  PageWords words{{}, page.isTextualPdf() ? 0 : static_cast<int>(resolution / kInch * kLeastSide)};
  if (page.GetLetters().size() > 1) words.boxes = DecompCreateWordRects(page.GetLetters());
  return words;
}

}  // namespace tevk
