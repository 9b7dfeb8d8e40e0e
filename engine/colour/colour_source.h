#pragma once
#include "host/image/image.h"
#include "host/page/page.h"

namespace tevk {

/// Whether an image of a page tells colours. The greys of a drawn page are some, those of a scan are ink and paper.
inline bool tells_colours(const CPage& page, const CImage& image) {
  return image.bits_per_pixel() == 24 || (image.bits_per_pixel() == 8 && (image.IsPalette() || page.isTextualPdf()));
}

}  // namespace tevk
