#include "engine/zones/content/zone_check.h"

#include "host/page/page.h"

namespace tevk {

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
    for (const tagRECT& rect : zone.rects()) entry.area += rect.area();
  }
  for (const LETTER& letter : page.GetLetters().GetText()) {
    if (letter.zone < zones.size()) zones[letter.zone].letters.push_back(letter);
  }
  return zones;
}

}  // namespace tevk
