/*
 * Settles whether each zone of a page lies on a colour, and removes zone colours where they aren't
 * kept. mark_coloured_zones works out the Coloured flag from the page, the zone and its parent
 * frame; clear_white_zones goes by that flag alone, so marking has to come first.
 */
#include "engine/colour/text/zone_grounds.h"

#include "host/page/page.h"

namespace tevk {
namespace {

/// Neither white nor undefined.
bool is_coloured(Colour colour) { return colour < kWhite; }

bool has_coloured_frame(const CPage& page, int zone) {
  const std::optional<int> frame = page.GetOCRZoneParentFrameIndex(zone);
  return frame && is_coloured(page.Frame(*frame).colour);
}

}  // namespace

void mark_coloured_zones(CPage& page) {
  const Colour ground = page.GetPageColor();
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (is_defined(ground) && page.OCRZone(i).colour == kUndefinedColour) page.SetOCRZoneColor(i, ground);
    if (page.OCRZone(i).colour == kInvertedColour) {
      page.SetOCRZoneColor(i, kUndefinedColour);
      page.SetOCRZoneZflags(i, ZoneFlag::LightText, true);
    }
    // Judged after the writes above, so a zone that took the page's ground or lost its inverted
    // mark counts by its new colour.
    const bool is_on_colour = is_coloured(ground) || is_coloured(page.OCRZone(i).colour) || has_coloured_frame(page, i);
    page.SetOCRZoneZflags(i, ZoneFlag::Coloured, is_on_colour);
  }
}

void clear_white_zones(CPage& page) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (!page.OCRZone(i).Zflags.has(ZoneFlag::Coloured)) page.SetOCRZoneColor(i, kUndefinedColour);
  }
}

void clear_zone_colours(CPage& page) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    // The bits are added to the zone's colour, while the cells below get the bare constant.
    page.SetOCRZoneColor(i, page.OCRZone(i).colour | kUndefinedColour);
    if (page.OCRZone(i).type != WT_TABLE || !page.OCRZone(i).table) continue;
    for (std::size_t cell = 0; cell < page.OCRZone(i).table->cells.size(); ++cell) {
      page.SetOCRZoneCellColor(i, static_cast<int>(cell), kUndefinedColour);
    }
  }
}

}  // namespace tevk
