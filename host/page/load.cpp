/*
 * Fills a page from one image: a one-bit image is used as it is, while a deeper one stays in the
 * colour slot and is thresholded for the bilevel and reading slots.
 */
#include <algorithm>
#include <memory>
#include <utility>

#include "host/page/page.h"

namespace tevk {
namespace {

int grey_value(const CImage& image, int x, int y) {
  const uint8_t* rgb = image.row(y) + x * image.bits_per_pixel() / 8;
  if (image.IsPalette())
    rgb = image.GetPaletteAddress() + 3 * *rgb;
  else if (image.bits_per_pixel() == 8)
    return *rgb;
  // The weights add up to 256, so white (255, 255, 255) gives exactly 255.
  return (77 * rgb[0] + 150 * rgb[1] + 29 * rgb[2]) / 256;
}

/// A plain threshold, until the image package's own binarisation is there.
CImage make_bilevel(const CImage& image) {
  CImage result(image.x_size(), image.y_size(), 1, image.x_resolution(), image.y_resolution());
  for (int y = 0; y < image.y_size(); ++y) {
    for (int x = 0; x < image.x_size(); ++x) {
      // The leftmost pixel is the highest bit: x = 10 sets 0x20 in byte 1.
      if (grey_value(image, x, y) < 128) result.row(y)[x / 8] |= static_cast<uint8_t>(0x80 >> x % 8);
    }
  }
  return result;
}

}  // namespace

void CPage::load(CImage image) {
  SetTransformMatrix({}, {image.x_size(), image.y_size()});
  bool bilevel = image.bits_per_pixel() == 1;
  SetPreprocFlags(PreprocFlag::BilevelFromColour, !bilevel);
  auto working = std::make_unique<CImage>(bilevel ? std::move(image) : make_bilevel(image));
  // A deeper image may be moved away only now, after make_bilevel has read it.
  Attach(kColourImage, bilevel ? nullptr : std::make_unique<CImage>(std::move(image)));
  Attach(kOcrImage, std::make_unique<CImage>(*working));
  Attach(kBilevelImage, std::move(working));
}

}  // namespace tevk
