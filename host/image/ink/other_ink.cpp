/*
 * Finds the ink of a page again by rules unlike the first one's, so that the readings can be
 * compared. The width of the first ink against that of the scan picks the way: an enlarged scan is
 * sharpened and enlarged again, any other is searched for faint print, and without a scan the
 * first ink itself is thickened. Second and third inks end in a bitmap of the first one's size,
 * where dark table cells are turned over.
 */
#include "host/image/ink/other_ink.h"

#include "host/image/depth.h"
#include "host/image/gauss.h"
#include "host/image/ink/binarise.h"
#include "host/image/ink/dark_cells.h"
#include "host/image/ink/soft_print.h"
#include "host/image/scale.h"
#include "host/image/shapes/ink_parts.h"

namespace tevk {
namespace {

CImage sharp_small_print(const CImage& scan, BetweenSteps between_steps) {
  const CImage grey = grey_of_small_print(scan, between_steps);
  between_steps();
  const CImage focused = in_focus(grey, edge_width(grey)).value_or(grey);
  between_steps();
  return sharpened(focused);
}

/// Small print is soft: its strokes are parted by more sharpening than the first ink had.
CImage ink_of_small_print(const CImage& scan, double factor, BetweenSteps between_steps) {
  // This sharpens a second time, before enlarging; third_ink enlarges after the first sharpening
  // alone.
  const CImage large = enlarged(sharpened(sharp_small_print(scan, between_steps)), factor);
  between_steps();
  return binarise_soft(large);
}

/// Paler strokes count as well.
CImage faint_ink(const CImage& scan, I2COORD size, BetweenSteps between_steps) {
  CImage grey = grey_for_reading(scan, between_steps);
  between_steps();
  if (grey.x_size() > size.x) grey = GetImageArea(grey, {}, size, StretchMode::area_mean);
  return binarise_grey(grey, kFaintPrint);
}

/// Strokes that copying broke grow together again.
CImage grown_ink(const CImage& ink) {
  constexpr int kSize = 7;  // pixels
  constexpr double kSpread = 1;
  constexpr int kLightest = 212;  // a sixth of what lies around is ink
  return ImageCutThreshold(Gauss(to_grey(ink), kSize, kSpread), kLightest);
}

// Only widths count. The cast keeps fractions: 1500 pixels of ink from 1000 of scan give 1.5, not
// 1.
double factor_of(const CImage& scan, const CImage& ink) { return static_cast<double>(ink.x_size()) / scan.x_size(); }

CImage ink_of_scan(const CImage& scan, const CImage& ink, BetweenSteps between_steps) {
  const double factor = factor_of(scan, ink);
  return factor > 1 ? ink_of_small_print(scan, factor, between_steps)
                    : faint_ink(scan, {ink.x_size(), ink.y_size()}, between_steps);
}

/// Both sides were rounded: one may have come out a pixel longer or shorter.
CImage in_size_of(const CImage& ink, const CImage& found) {
  CImage other(ink.x_size(), ink.y_size(), 1, ink.x_resolution(), ink.y_resolution());
  other.CopyRect({0, 0}, found, {0, 0, found.x_size(), found.y_size()});
  // The first ink is compared byte by byte with this one, so both need the same size by now.
  turn_dark_cells(other, ink);
  return other;
}

}  // namespace

CImage other_ink(const CImage* scan, const CImage& ink, BetweenSteps between_steps) {
  const CImage found = scan ? ink_of_scan(*scan, ink, between_steps) : grown_ink(ink);
  between_steps();
  return in_size_of(ink, found);
}

std::optional<CImage> third_ink(const CImage* scan, const CImage& ink, BetweenSteps between_steps) {
  constexpr InkDepth kPaleStrokes{.share = 30};
  const double factor = scan ? factor_of(*scan, ink) : 1;
  // A null scan has factor 1 and leaves here, before it is dereferenced.
  if (factor <= 1) return {};
  const CImage large = enlarged(sharp_small_print(*scan, between_steps), factor);
  between_steps();
  return in_size_of(ink, binarise_grey(large, kPaleStrokes));
}

CImage without_new_dirt(CImage other, const CImage& ink) {
  constexpr double kUsuallyKnown = 0.8;  // of the parts
  CImage known = parts_with_marks(other, ink);
  const double least = kUsuallyKnown * static_cast<double>(find_ink_parts(other).size());
  // Of 100 parts, 79 known ones are returned alone; with 80 the whole other ink stays, new parts
  // included. Without any parts it comes back as it was.
  return static_cast<double>(find_ink_parts(known).size()) < least ? known : other;
}

}  // namespace tevk
