/*
 * Turns a scan into 1-bit ink for reading and returns it with the scan behind it and the turn that
 * was made. A scan of 1 bit is mended itself and comes without a second image; others go through a
 * grey copy, whose ink tells direction and letter height. Low letters make the grey grow before
 * its ink is taken anew, while the scan keeps its size.
 */
#include "host/image/reading_images.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "host/image/bilevel_dots.h"
#include "host/image/binarise.h"
#include "host/image/depth.h"
#include "host/image/print_resolution.h"
#include "host/image/ragged_print.h"
#include "host/image/scale.h"
#include "host/image/separate_dots.h"
#include "host/image/soft_pictures.h"

namespace tevk {
namespace {

/// In pixels. Letters that are lower lose their thin strokes, and the gaps between them, on the way to 1 bit.
constexpr int kLowestLetters = 20;
constexpr int kBestLetters = 24;
constexpr double kMostEnlarged = 4;
constexpr int kMostPixels = 40'000'000;

/// By how much a scan is to be enlarged; 1 for not at all.
double reading_factor(const CImage& scan, std::optional<int> letter) {
  if (!letter || *letter >= kLowestLetters) return 1;
  const double area = static_cast<double>(scan.x_size()) * scan.y_size();
  const double longest = std::max(scan.x_size(), scan.y_size());
  const double room = std::min(std::sqrt(kMostPixels / area), kMaxImageSide / longest);
  // Letters of 10 pixels give 24 / 10 = 2.4, those of 5 stop at 4. Too little room lowers the
  // factor, but not below 1, so nothing is shrunk here.
  return std::clamp(std::min(static_cast<double>(kBestLetters) / *letter, kMostEnlarged), 1.0, std::max(room, 1.0));
}

}  // namespace

ReadingImages images_for_reading(CImage scan) {
  scan = with_square_pixels(std::move(scan));
  if (scan.bits_per_pixel() == 1) {
    join_separate_dots(scan);
    remove_printed_dots(scan);
    mend_ragged_print(scan);
    const PrintDirection direction = set_upright({&scan});
    set_believable_resolution(scan, [&] { return letter_height(scan); });
    return {std::move(scan), {}, direction};
  }
  if (scan.IsPalette()) scan = to_colour(scan);
  CImage grey = grey_for_reading(scan);
  CImage ink = binarise_grey(grey);
  join_separate_dots(ink);
  // The direction comes from the ink, but the grey and the scan must turn along to keep matching
  // it.
  const PrintDirection direction = set_upright({&ink, &grey, &scan});
  const std::optional<int> letter = letter_height(ink);
  set_believable_resolution(scan, [&] { return letter; });
  const double factor = reading_factor(scan, letter);
  if (factor != 1) {
    grey = enlarged(grey, factor);
    ink = binarise_grey(grey);
    join_separate_dots(ink);
  }
  blacken_soft_pictures(ink, grey);
  // The ink may be larger than the scan: 200 dots per inch and a factor of 2 make 400.
  ink.set_resolution(static_cast<int>(std::lround(scan.x_resolution() * factor)),
                     static_cast<int>(std::lround(scan.y_resolution() * factor)));
  return {std::move(ink), std::move(scan), direction};
}

}  // namespace tevk
