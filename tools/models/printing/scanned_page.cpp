/*
 * Spoils a clean page as a bad scanner or repeated copying would, then has the engine prepare it
 * for reading. One path makes it coarse, blurred and grainy in shades of grey, the other blurs and
 * cuts it to black and white several times. Both turn ink into light before `images_for_reading`
 * gets the image. The letters' places are finally scaled to the size of the ink image that comes
 * back.
 */
#include "tools/models/printing/scanned_page.h"

#include <algorithm>
#include <cmath>

#include "host/image/depth.h"
#include "host/image/gauss.h"
#include "host/image/ink/reading_images.h"
#include "host/image/scale.h"

namespace tevk {
namespace {

constexpr int kBlack = 255;

/// Lengths in hundredths of a pixel, ink up to `kBlack`.
struct PoorScan {
  int size = 100;  // percent of the page's
  int blur = 0;    // standard deviation
  int noise = 0;   // standard deviation
  // What is paler than the first becomes white, what is darker than the second black: strokes get thinner or thicker.
  int palest = 0;
  // Must stay above `palest`, as `scan_of` divides by the difference. `random_scan` moves just one
  // of the two, which leaves 90 at least.
  int darkest = kBlack;
  // Grey values
  int paper = kBlack;
  int black = 0;
};

PoorScan random_scan(PoorScans kinds, Random& random) {
  PoorScan scan;
  scan.noise = random.between(1, 8);
  scan.paper = random.between(200, 250);
  // Between 0 and 190, and at least 60 darker than the paper.
  scan.black = scan.paper - random.between(60, 200);
  // Soft scans are coarse three times in five, else blurred at full size. With `all`, one in six
  // gets strokes too thin or too thick.
  switch (random.between(0, kinds == PoorScans::all ? 5 : 4)) {
    case 0:
    case 1:
    case 2:
      scan.size = random.between(33, 60);
      scan.blur = random.between(0, 120);
      break;
    case 3:
    case 4:
      scan.blur = random.between(60, 250);
      break;
    default:
      scan.blur = random.between(100, 160);
      (random.between(0, 1) ? scan.palest : scan.darkest) = random.between(90, 150);
  }
  return scan;
}

void blur(CImage& image, int hundredths) {
  constexpr int kGaussSize = 11;
  if (hundredths > 0) image = Gauss(image, kGaussSize, hundredths / 100.0);
}

CImage scan_of(const CImage& page, const PoorScan& scan, Random& random) {
  const I2COORD size(page.x_size() * scan.size / 100, page.y_size() * scan.size / 100);
  CImage image = scan.size < 100 ? GetImageArea(page, {}, size, StretchMode::area_mean) : page;
  // Comes after shrinking, so the blur counts in pixels of the smaller image.
  blur(image, scan.blur);
  for (uint8_t& pixel : image.data()) {
    // With `palest` at 100, ink of 177 becomes 77 * 255 / 155 = 126. Between paper of 240 and
    // black of 100 that gives a light of 171, before noise.
    const int ink = std::clamp((pixel - scan.palest) * kBlack / (scan.darkest - scan.palest), 0, kBlack);
    const int light = scan.paper + ink * (scan.black - scan.paper) / kBlack + random.normal(scan.noise);
    pixel = static_cast<uint8_t>(std::clamp(light, 0, 255));
  }
  // Fewer pixels for the same paper: the resolution drops along with the size.
  const int resolution = kDefaultResolution * scan.size / 100;
  image.set_resolution(resolution, resolution);
  return image;
}

/// Copied again and again, in black and white.
CImage copy_of(const CImage& page, Random& random) {
  constexpr int kNoise = 25;
  CImage image = page;
  for (int copies = random.between(1, 5); copies > 0; --copies) {
    blur(image, random.between(80, 120));
    const int least = random.between(100, 150);
    // Pixels without ink are passed over, so noise makes no specks on empty paper.
    for (uint8_t& pixel : image.data())
      if (pixel > 0) pixel = pixel + random.normal(kNoise) >= least ? kBlack : 0;
  }
  image.InvertRect();
  return ImageCutThreshold(image, kBlack / 2);
}

}  // namespace

PrintedPage scan_poorly(const PrintedPage& page, PoorScans kinds, Random& random) {
  const bool is_copy = kinds == PoorScans::all && random.one_in(6);
  ReadingImages images = images_for_reading(is_copy ? copy_of(page.image, random)
                                                    : scan_of(page.image, random_scan(kinds, random), random));
  PrintedPage scanned{.image = std::move(images.ink), .letters = {}};
  // The places below are for an upright page and wouldn't fit a turned one.
  if (images.direction.quarter_turns != 0) return scanned;
  const double factor = static_cast<double>(scanned.image.x_size()) / page.image.x_size();
  // A page of 2550 pixels that comes back with 1275 has a factor of 0.5, and a left edge at 301
  // moves to 151.
  const auto scaled = [factor](int place) { return static_cast<int16_t>(std::lround(place * factor)); };
  for (const PlacedLetter& letter : page.letters) {
    const auto& [baseline, mean, ascender, descender] = letter.lines;
    scanned.letters.push_back(
        {letter.text,
         {scaled(letter.box.left), scaled(letter.box.top), scaled(letter.box.right), scaled(letter.box.bottom)},
         letter.word,
         {scaled(baseline), scaled(mean), scaled(ascender), scaled(descender)}});
  }
  return scanned;
}

}  // namespace tevk
