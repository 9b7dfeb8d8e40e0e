#include "host/image/rotate.h"

#include <leptonica/allheaders.h>

#include "host/image/leptonica.h"

namespace tevk {

CImage rotated(const CImage& image, int quarter_turns) {
  if (quarter_turns % 4 == 0 || image.is_empty()) return image;
  const PixPointer turned(pixRotateOrth(to_pix(image).get(), quarter_turns % 4));
  if (!turned) throw std::bad_alloc();
  if (quarter_turns % 2) pixSetResolution(turned.get(), image.y_resolution(), image.x_resolution());
  return to_image(*turned);
}

CImage mirrored(const CImage& image) {
  const PixPointer flipped(pixFlipLR(nullptr, to_pix(image).get()));
  if (!flipped) throw std::bad_alloc();
  return to_image(*flipped);
}

}  // namespace tevk
