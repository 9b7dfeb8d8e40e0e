#include "host/image/other_ink.h"

#include "host/image/binarise.h"
#include "host/image/ink_parts.h"
#include "host/image/print_resolution.h"
#include "host/image/scale.h"
#include "host/image/soft_print.h"

namespace tevk {
namespace {

/// Edges of soft print are at least so wide, in pixels of the scan,
constexpr double kWideEdge = 1.7;
/// and such a share of the letters' height.
constexpr double kSoftEdge = 0.15;
constexpr int kBestLetters = 24;

}  // namespace

CImage other_ink(const CImage& scan, const CImage& ink) {
  CImage grey = grey_for_reading(scan);
  const double factor = static_cast<double>(ink.x_size()) / grey.x_size();
  const double edge = factor > 1 ? edge_width(grey) : 0;
  const bool is_soft = edge >= kWideEdge && edge * factor >= kSoftEdge * letter_height(ink).value_or(kBestLetters);
  if (is_soft) grey = sharpened(sharpened(grey));
  if (factor > 1) grey = enlarged(grey, factor);
  if (factor < 1) grey = GetImageArea(grey, {}, I2COORD(ink.x_size(), ink.y_size()), StretchMode::area_mean);
  CImage other = is_soft ? binarise_soft(grey) : binarise_grey(grey, kFaintPrint);
  other.set_resolution(ink.x_resolution(), ink.y_resolution());
  return other;
}

CImage without_new_dirt(CImage other, const CImage& ink) {
  constexpr double kUsuallyKnown = 0.8;  // of the parts
  CImage known = parts_with_marks(other, ink);
  const double least = kUsuallyKnown * static_cast<double>(find_ink_parts(other).size());
  return static_cast<double>(find_ink_parts(known).size()) < least ? known : other;
}

}  // namespace tevk
