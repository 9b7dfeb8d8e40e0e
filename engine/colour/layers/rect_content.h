#pragma once
// What rectangles and areas of a page show.
#include "engine/model/outlines/vector_outline.h"
#include "engine/model/regions/region.h"
#include "host/base/geometry.h"
#include "host/image/image.h"

namespace tevk {

class CPage;

/// 1 when the first rectangle contains the second, 2 the other way round, 0 for neither.
constexpr int rect_containment(const tagRECT& a, const tagRECT& b) { return a.contains(b) ? 1 : b.contains(a) ? 2 : 0; }

struct DarkLightPixels {
  int dark = 0;
  int light = 0;
};
/// Pixels of a 24-bit image whose channels are all low, or all high.
DarkLightPixels count_dark_light_pixels(const CImage& colours, const tagRECT& area);

/// 0 for a few shades of grey, 2 when nearly all pixels have one of them, 1 for many shades, -1 outside of the image.
int rect_histogram_class(const CImage& grey, const tagRECT& area);

/// Moves each side outwards until no pixel of a 24-bit image without red lies within so many pixels of it. True when
/// one moved.
bool grow_rect_to_white_margin(const CImage& colours, tagRECT& area, int margin);

/// Whether an area of a 1-bit image is paper or ink but for a tenth.
bool binarized_background_is_uniform(const POLY_VECT& area, const CImage& ink);
/// For developers: shows which pictures among the regions of a page aren't.
void show_binarized_background(const ISLIST<POLY_REGN>& regions, const CImage& page, const CImage& colours);

/// Looks for a zone of text around a rectangle, from `index` on and past the last zone to the first. The index stays on
/// it. Whether it has a region.
bool find_zone_containing_rect(const tagRECT& area, const CPage& page, int& index);

}  // namespace tevk
