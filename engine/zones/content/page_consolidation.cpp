/*
 * Settles which text zones of a page stay text, by one of two routes. With an original image, text
 * zones are first cleared away if empty, and then those with a few doubtful letters become
 * graphics at once. Otherwise the zones are gathered into a list, and the steps change only its
 * entries, each building on what the one before it left there. The page itself is altered at the
 * very end, so the zone numbers in the list hold until then. Every path answers 0.
 */
#include "engine/zones/content/page_consolidation.h"

#include <algorithm>
#include <memory>

#include "engine/params/zones.h"
#include "engine/zones/content/pdf_text_zone_retype.h"
#include "engine/zones/content/text_zone_verdict.h"
#include "engine/zones/content/zone_neighbourhood.h"
#include "engine/zones/zone_coordinates.h"
#include "host/base/host_settings.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"
#include "host/page/page_descriptor.h"

namespace tevk {
namespace {

constexpr Flags<ZoneFlag> kUserFlags = Flags(ZoneFlag::User) | ZoneFlag::Protected;

// Pages that come with PDF information.

void delete_letterless_text_zones(CPage& page) {
  // Counting down keeps the numbers that are still to come valid when a zone goes.
  for (int i = page.OCRZoneCount() - 1; i >= 0; --i) {
    const CZone& zone = page.OCRZone(i);
    if (zone.type == WT_FLOW && !zone.Zflags.has_any(kUserFlags)) delete_empty_zone(page, i);
  }
}

/// Whether a zone holds nothing but a few letters that are no text by themselves.
bool is_doubtful(const CPage& page, const ZONE_CHECK_ENTRY& entry) {
  if (zone_bound_to_fixed_user_zone(page, entry.zone)) return false;
  // This limit counts spaces, the one at the end doesn't: 11 doubtful letters with 4 spaces pass
  // both, 12 doubtful letters without spaces fail the second.
  if (entry.letters.empty() || entry.letters.size() >= 16) return false;
  int count = 0;
  for (const LETTER& letter : entry.letters) {
    if (letter.is_space()) continue;
    if (!letter.marks.has(LetterMark::Doubtful)) return false;
    ++count;
  }
  return count < 12;
}

void zone_check_make_graphic(CPage& page, int zone) {
  page.SetOCRZoneType(zone, WT_GRAPHIC);
  delete_letters(page, zone);
}

// Scans.

void judge_text_zones(ZONE_CHECK& zones, const CPage& page) {
  for (ZONE_CHECK_ENTRY& entry : zones) {
    if (entry.content != ZoneContent::text || entry.is_protected) continue;
    switch (text_zone_verdict(entry, page)) {
      case TextVerdict::keep:
        break;
      case TextVerdict::examine:
        // Entries earlier in the list already carry their new content here, so the order of the
        // zones can matter to the answer.
        if (const ZoneContent content = zone_neighbourhood_verdict(entry, zones, page); content != ZoneContent::text) {
          entry.change_to(content);
        }
        break;
      case TextVerdict::noise:
        entry.change_to(ZoneContent::noise);
        break;
      case TextVerdict::graphic:
        entry.change_to(ZoneContent::graphic);
        break;
    }
  }
}

/// In a frame around a drawing noise belongs to the drawing, and so does what little text there is.
void retype_zones_in_frames(ZONE_CHECK& zones, const CPage& page) {
  for (int i = 0; i < page.FrameCount(); ++i) {
    const tagRECT& frame = page.Frame(i).rect;
    const int64_t size = frame.area();
    int64_t text = 0, rest = 0;
    for (const ZONE_CHECK_ENTRY& entry : zones) {
      // Only zones that lie wholly inside the frame are weighed.
      if (!frame.contains(entry.box) || entry.content == ZoneContent::other) continue;
      const bool is_text = entry.content == ZoneContent::text || entry.content == ZoneContent::table;
      (is_text ? text : rest) += entry.area;
    }
    // For a frame of 800000 square pixels without text or tables, graphics and noise must cover
    // more than 100000. With text, they must cover more than 533333 and the text less than 8000.
    const bool is_drawing = text == 0 && rest > size / 8;
    const bool has_labels = text > 0 && text < size / 100 && rest > 2 * size / 3;
    if (!is_drawing && !has_labels) continue;
    for (ZONE_CHECK_ENTRY& entry : zones) {
      if (entry.is_protected || !frame.contains(entry.box)) continue;
      // Noise turns into graphics in both cases, text only as labels; tables keep their content
      // though they were weighed as text.
      if (entry.content == ZoneContent::noise || (has_labels && entry.content == ZoneContent::text)) {
        entry.change_to(ZoneContent::graphic);
      }
    }
  }
}

// Must run before the changes are applied, since it looks up the rectangles by zone number.
void show_zone_check(const ZONE_CHECK& zones, const CPage& page) {
  CImage* image = page.GetImage(kOcrImage);
  if (!zconv_debug_displaypcon || !image) return;
  const auto window =
      MANWIN::create_window("Zones after PCON (red: noise, lilac: changed to graphics, blue: graphics",
                            {0, 0, static_cast<float>(image->x_size()), static_cast<float>(image->y_size())});
  if (!window) return;
  window->image(0, 0, PIXELS(image));
  window->brush_color(pen::none);
  for (const ZONE_CHECK_ENTRY& entry : zones) {
    const bool is_graphic = entry.content == ZoneContent::graphic;
    // 3 is noise, 19 a graphic that was changed into one, 7 a graphic from the start, and 6
    // whatever is neither noise nor graphic.
    window->pen_color(entry.content == ZoneContent::noise ? 3 : !is_graphic ? 6 : entry.was_changed ? 19 : 7);
    for (const tagRECT& rect : page.OCRZone(entry.zone).rects()) window->rectangle(rect);
  }
  window->update();
}

/// From the last zone to the first, so that the places of the others hold.
void zone_check_apply(const ZONE_CHECK& zones, CPage& page, bool keeps_graphics) {
  for (auto entry = zones.rbegin(); entry != zones.rend(); ++entry) {
    if (entry->is_protected || !entry->was_changed) continue;
    if (entry->content == ZoneContent::graphic && keeps_graphics) {
      zone_check_make_graphic(page, entry->zone);
    } else {
      // Noise ends here, and so do zones that were changed to graphics when graphics aren't kept.
      delete_zone_and_letters(page, entry->zone);
    }
  }
}

}  // namespace

RECERR ConsolidatePage(CPage& page, uint32_t descriptor) {
  if (page.GetImage(kOriginalImage)) {
    delete_letterless_text_zones(page);
    for (const ZONE_CHECK_ENTRY& entry : zone_check_gather(page)) {
      // The list is gathered once, before the loop, so this relies on retyping a zone leaving the
      // numbers of the others alone.
      if (is_doubtful(page, entry)) zone_check_make_graphic(page, entry.zone);
    }
    return 0;
  }
  if (_Disable_TextZoneConv || sts_bSureText || !page.GetImage(kOcrImage)) return 0;
  ZONE_CHECK zones = zone_check_gather(page);
  judge_text_zones(zones, page);
  if (zconv_convertinframes) retype_zones_in_frames(zones, page);
  // Comes after the frames, so that graphics found there can draw labels to them. The check for
  // the OCR image above is needed here too, as the callee uses that image without asking.
  if (zconv_debug_PDF || page.isTextualPdf()) pdf_text_zone_retype(zones, page);
  show_zone_check(zones, page);
  zone_check_apply(zones, page, graphic_search(descriptor) != kNotSearched);
  return 0;
}

}  // namespace tevk
