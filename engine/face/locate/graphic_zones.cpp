/*
 * Makes zones out of the picture and graphic regions of a page and appends them to its list.
 * Regions flagged as vertical text can first be tried as side text: one that works keeps its flag,
 * one that doesn't loses it. The graphics pass reads that flag, so it has to come second;
 * otherwise refused blocks would still be left out as vertical text.
 */
#include "engine/face/locate/graphic_zones.h"

#include <algorithm>

#include "engine/face/locate/turned/side_text.h"
#include "engine/face/locate/zone_attributes.h"
#include "engine/model/outlines/polygon_rects.h"
#include "host/image/scale.h"
#include "host/image/shapes/print_direction.h"

namespace tevk {
namespace {

bool is_picture(const POLY_REGN& region) {
  return region.region_type == GRAPHIC_REGN || region.region_type == PICTURE_REGN;
}

std::vector<tagRECT> letters_in(const CImage& image, const tagRECT& area) {
  std::vector<tagRECT> letters = find_letters(GetImageArea(image, area));
  for (tagRECT& letter : letters) {
    // The letters were found in a cut-out whose corner is the origin, while side_text_type cuts
    // them from the whole image: left 5 in an area starting at 100 becomes 105.
    letter = {letter.left + area.left, letter.top + area.top, letter.right + area.left, letter.bottom + area.top};
  }
  return letters;
}

ZONETYPE detect_rotated_text_type(const CImage& image, const I2BOX& box) {
  const tagRECT area = image.clip(to_rect(box));
  return area.is_empty() ? WT_GRAPHIC : side_text_type(image, letters_in(image, area));
}

bool add_rotated_text_zone(CPage& page, POLY_REGN& region, const Palette* palette) {
  const CImage& image = *page.GetImage(kBilevelImage);
  const std::vector<tagRECT> rects = clipped_to(image, band_rects(region));
  // Side text has to be one rectangle after clipping. A false result, here or below, makes the
  // caller clear the region's flag.
  if (rects.size() != 1) return false;
  CZone zone;
  zone.was_located = true;
  zone.SetRect(rects.front());
  zone.attribute = region.zone_attribute;
  zone.type = detect_rotated_text_type(image, region.box);
  if (zone.type == WT_GRAPHIC) return false;
  set_zone_from_region(zone, page, region, palette);
  return page.InsertOCRZone(page.OCRZoneCount(), zone);
}

}  // namespace

void make_rotated_text_zones(CPage& page, const ISLIST<POLY_REGN>& other_regions, const Palette* palette) {
  for (POLY_REGN* region : other_regions) {
    if (!is_picture(*region) || !region->test_flags(RegionFlag::vertical_text) || region->box == I2BOX()) continue;
    if (!add_rotated_text_zone(page, *region, palette)) region->set_flags(RegionFlag::vertical_text, false);
  }
}

void make_graphic_zones(CPage& page, const ISLIST<POLY_REGN>& other_regions, bool without_vertical_text) {
  for (const POLY_REGN* region : other_regions) {
    const bool is_vertical = region->test_flags(RegionFlag::vertical_text);
    if (!is_picture(*region) || (is_vertical && without_vertical_text)) continue;
    const std::vector<tagRECT> rects = clipped_to(*page.GetImage(kBilevelImage), polygon_to_rects(*region));
    // One empty rectangle drops the whole region, not just that part.
    if (std::ranges::any_of(rects, &tagRECT::is_empty)) continue;
    CZone zone;
    zone.was_located = true;
    zone.type = WT_GRAPHIC;
    zone.SetRects(rects);
    set_zone_place(zone, page, *region);
    if (is_vertical) zone.Zflags.set(ZoneFlag::Vertical);
    page.InsertOCRZone(page.OCRZoneCount(), zone);
  }
}

}  // namespace tevk
