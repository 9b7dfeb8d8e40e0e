#pragma once
// The border to Leptonica, which keeps its pixels in words of the machine's byte order.
#include <memory>

#include "host/image/image.h"

struct Pix;

namespace tevk {

struct FreePix {
  void operator()(Pix* pix) const;
};
using PixPointer = std::unique_ptr<Pix, FreePix>;

/// Keeps the library from writing to the error stream. The functions below call it themselves.
void silence_leptonica();

/// Throws std::bad_alloc when there is no memory.
PixPointer to_pix(const CImage& image);
/// Takes an image of 1, 8 or 32 bits a pixel.
CImage to_image(Pix& pix);

}  // namespace tevk
