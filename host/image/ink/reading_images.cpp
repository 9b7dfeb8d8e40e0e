#include "host/image/ink/reading_images.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>
#include <vector>

#include "host/image/depth.h"
#include "host/image/gauss.h"
#include "host/image/ink/bilevel_dots.h"
#include "host/image/ink/binarise.h"
#include "host/image/ink/ragged_print.h"
#include "host/image/ink/repeated_pixels.h"
#include "host/image/ink/ruled_paper.h"
#include "host/image/ink/separate_dots.h"
#include "host/image/ink/soft_pictures.h"
#include "host/image/ink/soft_print.h"
#include "host/image/ink/soundest_ink.h"
#include "host/image/ink/soundness.h"
#include "host/image/means.h"
#include "host/image/rotate.h"
#include "host/image/scale.h"
#include "host/image/shapes/ink_parts.h"
#include "host/image/shapes/print_resolution.h"

namespace tevk {
namespace {

/// In pixels. Letters that are lower lose their thin strokes, and the gaps between them, on the way to 1 bit.
constexpr int kLowestLetters = 20;
constexpr int kBestLetters = 24;
/// Of scans in black and white: their strokes and gaps are as they will be.
constexpr int kLowestBilevelLetters = 17;
constexpr double kMostEnlarged = 4;
constexpr int kMostPixels = 40'000'000;
/// Higher ones show the grain of their print, which classifiers never learnt.
constexpr int kHighestLetters = 48;
constexpr int kReducedLetters = 32;

constexpr int kMiddleGrey = 128;

/// By how much a scan is to be enlarged, or reduced when it is less than 1.
double reading_factor(const CImage& scan, std::optional<int> letter) {
  if (letter && *letter >= kHighestLetters) return static_cast<double>(kReducedLetters) / *letter;
  if (!letter || *letter >= kLowestLetters) return 1;
  const double area = static_cast<double>(scan.x_size()) * scan.y_size();
  const double longest = std::max(scan.x_size(), scan.y_size());
  const double room = std::min(std::sqrt(kMostPixels / area), kMaxImageSide / longest);
  return std::clamp(std::min(static_cast<double>(kBestLetters) / *letter, kMostEnlarged), 1.0, std::max(room, 1.0));
}

CImage in_reading_size(const CImage& image, double factor) {
  if (factor > 1) return enlarged(image, factor);
  const I2COORD size(static_cast<int>(image.x_size() * factor), static_cast<int>(image.y_size() * factor));
  return GetImageArea(image, {}, size, StretchMode::area_mean);
}

void set_scaled_resolution(CImage& ink, const CImage& scan, double factor) {
  ink.set_resolution(static_cast<int>(std::lround(scan.x_resolution() * factor)),
                     static_cast<int>(std::lround(scan.y_resolution() * factor)));
}

/// Specks of rough paper are left out unless print is less sound without them: it may be as pale as they are.
LitImage lit_print(CImage grey) {
  LitImage page(std::move(grey));
  std::optional<LitImage> smooth = page.without_specks();
  if (smooth && soundness(smooth->usual_ink()).is_above(soundness(page.usual_ink()), 0)) page = std::move(*smooth);
  return page;
}

/// Ink to measure letters in.
CImage separate_letters(const LitImage& page) {
  CImage ink = page.usual_ink();
  join_separate_dots(ink);
  return ink;
}

/// A page of few letters is mostly empty.
CImage area_around(const std::vector<InkPart>& parts, const CImage& grey) {
  constexpr int kMargin = 32;  // pixels
  tagRECT area = parts.front().box;
  for (const InkPart& part : parts) area |= part.box;
  return GetImageArea(
      grey, grey.clip({area.left - kMargin, area.top - kMargin, area.right + kMargin, area.bottom + kMargin}));
}

/// Measures letters that touch in the usual ink: they come apart in an image that is sharpened and enlarged. `fewest`
/// will do where there are no more.
std::optional<int> measure_touching_letters(const std::vector<InkPart>& parts, const CImage& grey, int fewest) {
  if (parts.empty()) return {};
  const double pixels = static_cast<double>(grey.x_size()) * grey.y_size();
  const int longest = std::max(grey.x_size(), grey.y_size());
  const CImage sharp = sharpened(area_around(parts, grey));
  std::optional<int> of_few;
  for (const int factor : {2, 3}) {
    if (pixels * factor * factor > kMostPixels || longest * factor > kMaxImageSide) break;
    const std::vector<InkPart> letters = find_ink_parts(binarise_soft(enlarged(sharp, factor)));
    const auto in_grey = [factor](int height) { return std::max((height + factor / 2) / factor, 1); };
    if (const std::optional<int> letter = letter_height(letters)) return in_grey(*letter);
    if (const std::optional<int> letter = letter_height(letters, fewest)) of_few = in_grey(*letter);
  }
  return of_few;
}

std::optional<int> measure_letters(const std::vector<InkPart>& parts, const CImage& scan, LitImage& page) {
  std::optional<int> letter = letter_height(parts);
  if (!letter) {
    // Small ones pass for ragged ones, and touch when these are mended.
    LitImage unmended = lit_print(grey_of_small_print(scan));
    letter = letter_height(unmended.usual_ink());
    if (letter) page = std::move(unmended);
    return letter ? letter : measure_touching_letters(parts, page.grey(), kFewLetters);
  }
  // Where small letters touch, only the largest are measured.
  const bool may_be_small = *letter >= kLowestLetters && run_together(parts, *letter);
  return may_be_small ? measure_touching_letters(parts, page.grey(), kManyLetters).value_or(*letter) : letter;
}

/// None where small letters stand apart, and where larger ones are no softer than usual.
std::optional<CImage> without_blur(const LitImage& page, std::optional<int> letter) {
  constexpr double kWideEdge = 0.15;  // of the letters' height
  if (!letter || *letter < kLowestLetters) return in_focus(page.grey(), page.edge());
  // Blur makes letters higher: small ones are known when it is taken back.
  if (*letter >= kBestLetters) return {};
  const double edge = page.edge();
  return edge < kWideEdge * *letter ? std::nullopt : std::optional(sharpened(page.grey(), edge));
}

/// Fine scans show the grain of rough paper: more specks than letters. Most vanish in the smallest size that letters
/// are read in. None where print isn't sounder there: dots may belong to it.
std::optional<CImage> without_grain(const CImage& scan, const LitImage& page, const std::vector<InkPart>& parts) {
  constexpr int kFineLetters = 36;  // pixels
  const std::optional<int> letter = letter_height(parts);
  if (!letter || *letter < kFineLetters || !is_speckled(parts, *letter)) return {};
  CImage smaller = in_reading_size(scan, static_cast<double>(kBestLetters) / *letter);
  const CImage ink = lit_print(grey_for_reading(smaller)).usual_ink();
  if (!soundness(ink).is_above(soundness(page.usual_ink()), 0)) return {};
  return smaller;
}

/// By how much print shrinks that is out of focus: its letters touch, and come apart only as those of small print do.
std::optional<double> focusing_factor(const LitImage& page, const std::vector<InkPart>& parts) {
  constexpr double kWideEdge = 3.5, kNarrowEdge = 3.1, kNarrowEdgeInGrain = 2.3;  // pixels
  const std::optional<int> letter = letter_height(parts, kFewLetters);
  if (!letter || !run_together(parts, *letter)) return {};
  // Grain breaks edges, but is gone in half the size.
  const double edge = 2 * edge_width(in_reading_size(page.grey(), 0.5));
  if (edge < kWideEdge) return {};
  const bool is_grainy = 2 * page.edge() < edge;
  return (is_grainy ? kNarrowEdgeInGrain : kNarrowEdge) / edge;
}

ReadingImages positive_for_reading(CImage scan, LitImage page, const CImage& letters) {
  std::vector<InkPart> parts = find_ink_parts(letters);
  const auto begin_anew = [&](CImage changed) {
    scan = std::move(changed);
    page = LitImage(CImage());  // its memory is needed now
    page = lit_print(grey_for_reading(scan));
    parts = find_ink_parts(separate_letters(page));
  };
  if (std::optional<CImage> smooth = without_grain(scan, page, parts)) begin_anew(std::move(*smooth));
  if (const std::optional<double> factor = focusing_factor(page, parts)) {
    begin_anew(in_reading_size(scan, *factor));
  }
  // A page is read alike however it lay.
  PrintDirection direction = print_direction(parts);
  const Tilt tilt{direction.tilt, I2COORD(scan.x_size(), scan.y_size())};
  if (tilt.angle != 0) {
    begin_anew(tilted(scan, tilt.angle));
    direction = print_direction(parts);
  }
  if (direction.quarter_turns != 0) begin_anew(rotated(scan, direction.quarter_turns));
  std::optional<int> letter = measure_letters(parts, scan, page);
  if (std::optional<CImage> focused = without_blur(page, letter)) {
    page = lit_print(std::move(*focused));
    letter = measure_letters(find_ink_parts(separate_letters(page)), page.grey(), page);
  }
  set_believable_resolution(scan, [&] { return letter; });
  const double factor = reading_factor(scan, letter);
  std::optional<LitImage> resized;
  if (factor != 1) resized = lit_print(in_reading_size(page.grey(), factor));
  const LitImage& sized = resized ? *resized : page;
  CImage ink = soundest_ink({.scan = page, .sized = sized, .factor = factor, .letter = letter});
  const bool is_dotted = join_separate_dots(ink);
  set_scaled_resolution(ink, scan, factor);
  remove_ruling(ink);
  blacken_soft_pictures(ink, sized.grey());
  return {std::move(ink), std::move(scan), direction, is_dotted, tilt};
}

/// Steps at its edges become slopes, so that it can be enlarged.
CImage softened(const CImage& ink) {
  constexpr int kSize = 5;  // pixels
  constexpr double kSpread = 0.6;
  return Gauss(to_grey(ink), kSize, kSpread);
}

ReadingImages bilevel_for_reading(CImage scan) {
  if (is_negative(scan)) scan.InvertRect();
  const CImage original = scan;
  const bool is_dotted = join_separate_dots(scan);
  remove_printed_dots(scan);
  mend_ragged_print(scan);
  std::vector<InkPart> parts = find_ink_parts(scan);
  const PrintDirection direction = print_direction(parts);
  if (direction.quarter_turns != 0) {
    scan = rotated(scan, direction.quarter_turns);
    parts = find_ink_parts(scan);
  }
  const std::optional<int> letter = letter_height(parts);
  set_believable_resolution(scan, [&] { return letter; });
  if (direction.tilt != 0 || (letter && *letter < kLowestBilevelLetters)) {
    CImage grey = softened(original);
    LitImage page(grey);
    const CImage letters = separate_letters(page);
    ReadingImages images = positive_for_reading(std::move(grey), std::move(page), letters);
    return {std::move(images.ink), {}, images.direction, is_dotted, images.tilt};
  }
  const double factor = reading_factor(scan, letter);
  if (factor >= 1) {
    remove_ruling(scan);
    return {std::move(scan), {}, direction, is_dotted};
  }
  CImage ink = binarise_grey(in_reading_size(scan, factor));
  set_scaled_resolution(ink, scan, factor);
  return {std::move(ink), {}, direction, is_dotted};
}

/// By some of its rows.
bool is_dark(const CImage& scan) {
  constexpr int kRowStep = 16;
  const int bytes = scan.x_size() * scan.bits_per_pixel() / 8;
  int64_t light = 0;
  int rows = 0;
  for (int y = 0; y < scan.y_size(); y += kRowStep, ++rows) {
    light += std::accumulate(scan.row(y), scan.row(y) + bytes, 0);
  }
  return light < int64_t{kMiddleGrey} * rows * bytes;
}

/// Whether what stands out from the light around it is lighter. Grain does so both ways alike, print one way only.
bool is_print_light(const CImage& grey) {
  MeansAround around(grey);
  int64_t lighter = 0;  // cubes keep their sign, and tell little of grain
  for (int y = 0; y < grey.y_size(); ++y) {
    const uint8_t *const own = grey.row(y), *const means = around.next_row();
    for (int x = 0; x < grey.x_size(); ++x) {
      const int difference = own[x] - means[x];
      lighter += difference * difference * difference;
    }
  }
  return lighter > 0;
}

/// Most light print on dark paper shows at a glance: its ink needn't be found the wrong way round.
bool is_clearly_negative(const CImage& scan) {
  if (!is_dark(scan)) return false;
  const CImage small = to_grey(GetImageArea(scan, {}, I2COORD(scan.x_size() / 2, scan.y_size() / 2)));
  return is_negative(ImageCutThreshold(small, kMiddleGrey)) && is_print_light(small);
}

}  // namespace

ReadingImages images_for_reading(CImage scan) {
  if (scan.is_empty()) return {CImage(scan.x_size(), scan.y_size(), 1), {}, {}, false};
  scan = with_square_pixels(without_repeated_pixels(std::move(scan)));
  if (scan.bits_per_pixel() == 1) return bilevel_for_reading(std::move(scan));
  if (scan.IsPalette()) scan = to_colour(scan);
  if (scan.bits_per_pixel() == 24) {
    if (std::optional<CImage> grey = without_needless_colours(scan)) scan = std::move(*grey);
  }
  if (!is_clearly_negative(scan)) {
    LitImage page = lit_print(grey_for_reading(scan));
    const CImage letters = separate_letters(page);
    if (!is_negative(letters)) return positive_for_reading(std::move(scan), std::move(page), letters);
  }
  scan.InvertRect();
  LitImage page = lit_print(grey_for_reading(scan));
  const CImage letters = separate_letters(page);
  ReadingImages images = positive_for_reading(std::move(scan), std::move(page), letters);
  images.colour.InvertRect();
  return images;
}

}  // namespace tevk
