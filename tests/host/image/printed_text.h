#pragma once
// Pages of print for tests of what becomes of their ink.
#include <algorithm>
#include <random>

#include "host/image/depth.h"
#include "host/image/gauss.h"
#include "tools/typeset/face.h"

namespace tevk {

/// Black lines of text on white; `letters` is the size of the em in pixels.
inline CImage printed_page(int letters, int lines = 8) {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", letters);
  CImage page(28 * letters, 2 * letters * (lines + 2), 1);
  for (int line = 1; line <= lines; ++line) {
    face.draw(page, letters, 2 * letters * (line + 1), U"A page that is printed in one size for all to read.");
  }
  return page;
}

/// As a scanner sees it: softened by so many pixels, on paper and with ink that are neither white nor black.
inline CImage scanned(const CImage& page, double blur, double contrast = 0.8, double grain = 0) {
  CImage scan = to_grey(page);
  if (blur > 0) scan = Gauss(scan, 2 * static_cast<int>(3 * blur) + 1, blur);
  std::mt19937 random(1);
  std::normal_distribution<double> noise(0, grain);
  for (uint8_t& pixel : scan.data()) {
    const double light = 240 - (255 - pixel) * contrast + (grain > 0 ? noise(random) : 0);
    pixel = static_cast<uint8_t>(std::clamp(light, 0.0, 255.0));
  }
  return scan;
}

}  // namespace tevk
