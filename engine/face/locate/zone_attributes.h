#pragma once
// What a zone takes over from the region that it is made from.
#include <vector>

#include "engine/model/regions/region.h"
#include "host/image/image.h"
#include "host/page/page.h"

namespace tevk {

/// Order, user zone, section and marks, as every zone has them.
void set_zone_place(CZone& zone, const CPage& page, const POLY_REGN& region);
/// The same for text, with the colour of its paper and the link to the region. Without a palette colours are shades of
/// grey.
void set_zone_from_region(CZone& zone, const CPage& page, POLY_REGN& region, const Palette* palette);

/// The zone that the user drew around the region; null for none.
const CZone* user_zone_of(const CPage& page, const POLY_REGN& region);

/// The parts of the rectangles that lie in the image; some may be empty.
std::vector<tagRECT> clipped_to(const CImage& image, std::vector<tagRECT> rects);

}  // namespace tevk
