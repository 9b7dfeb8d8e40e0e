/*
 * Gathers the zones of a page into a list that checks can work on without touching the page, and
 * offers helpers that go back to the page by zone number.
 */
#include "engine/zones/content/zone_check.h"

#include <algorithm>

#include "engine/model/regions/rect_area.h"
#include "host/page/page.h"

namespace tevk {

// Entry i describes zone i, which holds only until a zone is deleted from the page.
ZONE_CHECK zone_check_gather(CPage& page) {
  ZONE_CHECK zones(page.OCRZoneCount());
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    ZONE_CHECK_ENTRY& entry = zones[i];
    entry.zone = i;
    entry.content = zone.type == WT_FLOW      ? ZoneContent::text
                    : zone.type == WT_TABLE   ? ZoneContent::table
                    : zone.type == WT_GRAPHIC ? ZoneContent::graphic
                                              : ZoneContent::other;
    entry.is_protected = zone.Zflags.has_any(Flags(ZoneFlag::User) | ZoneFlag::Protected | ZoneFlag::KeepZone);
    entry.box = zone.bounding_rect();
    // The sum over the rectangles, which can be far less than the area of the bounding box.
    for (const tagRECT& rect : zone.rects()) entry.area += rect.area();
  }
  for (const LETTER& letter : page.GetLetters().GetText()) {
    // Letters whose zone number lies beyond the list are left out; the others keep their order on
    // the page.
    if (letter.zone < zones.size()) zones[letter.zone].letters.push_back(letter);
  }
  return zones;
}

bool zone_bound_to_fixed_user_zone(const CPage& page, int zone) {
  return page.IsFixed(page.OCRZone(zone));
}

int zone_min_edge_distance(const CPage& page, const ZONE_CHECK_ENTRY& a, const ZONE_CHECK_ENTRY& b) {
  // Remains the answer when the first zone has no rectangles.
  int least = INT32_MAX;
  for (const tagRECT& rect : page.OCRZone(a.zone).rects())
    least = std::min(least, rect_min_edge_distance(rect, page.OCRZone(b.zone).rects()));
  return least;
}

void copy_zone_to_image2(const CPage& page, int zone) {
  const CImage* original = page.GetImage(kOriginalImage);
  CImage* colours = page.GetImage(kColourImage);
  // Pixels are copied to the same place, and only between images of equal depth; otherwise nothing
  // happens.
  if (!original || !colours || original->bits_per_pixel() != colours->bits_per_pixel()) return;
  for (const tagRECT& rect : page.OCRZone(zone).rects()) colours->CopyRect({rect.left, rect.top}, *original, rect);
}

}  // namespace tevk
