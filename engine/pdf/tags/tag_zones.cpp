/*
 * Adds a protected table zone behind the item zones of each list not discarded, and renumbers the
 * letters to match. Lists find their zones by order number, so both must carry the same numbers by
 * then.
 */
#include "engine/pdf/tags/tag_zones.h"

#include "engine/pdf/tags/tag_records.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Behind the last zone of the list's items; the front when there is none.
int place_behind_items(const CPage& page, const TZ_ITEMS& items) {
  for (int i = page.OCRZoneCount(); i > 0; --i) {
    const CZone& zone = page.OCRZone(i - 1);
    // A match at index 4 answers 5, the place right behind it.
    if (zone.Zflags.has(ZoneFlag::Cell) && zone.order == items.order) return i;
  }
  return 0;
}

}  // namespace

void create_zones_from_tags(TAGZONE_STATE& state) {
  CPage& page = state.page;
  for (const TZ_ITEMS& items : state.items) {
    if (items.discarded) continue;
    const int index = place_behind_items(page, items);
    CZone zone;
    zone.type = WT_TABLE;
    zone.SetRect(to_rect(items.box));
    zone.Zflags = ZoneFlag::Protected;
    zone.section = static_cast<uint8_t>(items.section);
    zone.order = items.order;
    zone.was_located = true;
    if (items.host) zone.user_zone_index = items.host->user_zone;
    if (!page.InsertOCRZone(index, zone)) continue;
    // Zones from this index on have moved up by one, and the letters' zone numbers must follow.
    for (LETTER& letter : page.GetLetters().GetText()) {
      if (letter.zone >= index) ++letter.zone;
    }
  }
}

}  // namespace tevk
