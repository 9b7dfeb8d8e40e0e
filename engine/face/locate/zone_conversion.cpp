/*
 * Turns the blocks found on a page into OCR zones. Regions first inherit the user zone they lie
 * in, as the later steps look it up in the region itself. Then zones that were there before are
 * brought up to date, and zones for text, rotated text and pictures are added. Sorting comes last,
 * by sequence number and, for a tagged document, by the order that its tags tell.
 */
#include "engine/face/locate/zone_conversion.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "engine/debug/page_view.h"
#include "engine/face/locate/graphic_zones.h"
#include "engine/face/locate/zone_attributes.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/outlines/polygon_rects.h"
#include "engine/model/page_options.h"
#include "engine/params/pipeline.h"
#include "engine/run/stage.h"
#include "host/base/host_settings.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

/// Regions inside that of a user zone belong to it. Their order is the user zone's, unless they have their own.
void inherit_user_zones(const ISLIST<POLY_REGN>& regions, Flags<RegionFlag> own_order) {
  for (POLY_REGN* region : regions) {
    if (region->user_zone >= 0) continue;
    // The nearest region above with a user zone wins. Inside a region of user zone 2 with order 7,
    // a region without one gets 2 and, unless it has its own order, 7 as well.
    const POLY_BASE* node = region->parent;
    while (node && !(as_region(node) && as_region(node)->user_zone >= 0)) node = node->parent;
    if (!node) continue;
    region->user_zone = as_region(node)->user_zone;
    if (!region->test_flags(own_order)) region->order_index = as_region(node)->order_index;
  }
}

// The zone must have a region. It is copied first, as deleting it ends the stored one, and goes
// back to the same index, so that callers can go on counting through the zones.
void refresh_zone(CPage& page, int index, const Palette* palette) {
  CZone zone = page.OCRZone(index);
  set_zone_from_region(zone, page, *zone.region, palette);
  page.DeleteOCRZone(index);
  page.InsertOCRZone(index, zone);
}

/// Zones that were there before, and in which nothing was searched.
void refresh_closed_zones(CPage& page, const PageBlocks& blocks) {
  const bool keep_zones = blocks.options & page_option::keep_zones;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    const bool is_upright = zone.type == WT_FLOW || zone.type == WT_VERTTEXT;
    // Zones of text that runs up or down always count, as nothing was searched in them. Upright
    // ones count just when the zones are kept, since otherwise blocks make new zones for them.
    const bool counts = zone.type == WT_LEFTTEXT || zone.type == WT_RIGHTTEXT || (is_upright && keep_zones);
    if (!counts || !zone.region) continue;
    const REGION_TYPE type = zone.region->region_type;
    // The reference to the zone mustn't be used after this call, which deletes what it refers to.
    if (type == NOISE_REGN || type == IGNORE_REGN) refresh_zone(page, i, blocks.palette);
  }
}

/// Whether something else reads the text that stands there.
bool is_read_elsewhere(const CPage& page, const POLY_REGN& region, const PageBlocks& blocks) {
  // Text below a table region gets no zone of its own unless the caller asks for text in tables.
  if (!blocks.text_in_tables && find_region_ancestor(&region, TABLE_REGN)) return true;
  const CZone* user_zone = user_zone_of(page, region);
  // A cell inside a table that the user drew still gets its zone.
  return user_zone && !region.test_flags(RegionFlag::cell) && user_zone->type == WT_TABLE;
}

// Starts from a copy of the user zone, if there is one, to keep its settings. What depends on the
// block found is then replaced step by step.
void add_text_zone(CPage& page, POLY_REGN& region, const PageBlocks& blocks) {
  const CZone* user_zone = user_zone_of(page, region);
  CZone zone = user_zone ? *user_zone : CZone();
  if (zone.type != WT_VERTTEXT) zone.type = WT_FLOW;
  const bool finds_rotated_text = blocks.options & page_option::rotated_text;
  if (finds_rotated_text && region.test_flags(RegionFlag::vertical_text)) zone.type = WT_VERTTEXT;
  // Colour and flags of the user zone would otherwise survive, as set_zone_from_region leaves them
  // alone where the region has nothing to say. It sets the User flag anew, except for a user zone
  // of type WT_AUTO.
  zone.colour = kUndefinedColour;
  zone.Zflags.clear(Flags(ZoneFlag::Inverse) | ZoneFlag::User);
  if (blocks.text_in_tables) zone.Zflags.set(ZoneFlag::SureText);
  zone.attribute = region.zone_attribute;
  zone.SetSeq(region.list_number);
  zone.was_located = true;
  // The copy still has the user zone's rectangles; the block's own take their place.
  zone.SetRects({});
  for (const tagRECT& rect : clipped_to(*page.GetImage(kBilevelImage), band_rects(region))) zone.AddRect(rect);
  set_zone_from_region(zone, page, region, blocks.palette);
  page.InsertOCRZone(page.OCRZoneCount(), zone);
}

/// A table that is found as a zone already.
void refresh_table_zone(CPage& page, const POLY_REGN& table, const Palette* palette) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (page.OCRZone(i).type == WT_TABLE && page.OCRZone(i).region == &table) return refresh_zone(page, i, palette);
  }
}

// Picks the smallest of the rest for each place. Equal numbers may change their order: 2a, 2b, 1
// becomes 1, 2b, 2a.
void sort_zones(CPage& page) {
  for (int i = 0; i + 1 < page.OCRZoneCount(); ++i) {
    int smallest = i;
    for (int k = i + 1; k < page.OCRZoneCount(); ++k) {
      if (page.OCRZone(k).seq() < page.OCRZone(smallest).seq()) smallest = k;
    }
    if (smallest != i) page.SwapOCRZones(i, smallest);
  }
}

/// Of the element that a zone belongs to, or that it was found in; nothing for what the document doesn't know.
std::optional<int> told_order(const CZone& zone) {
  constexpr Flags<RegionFlag> kTold = Flags(RegionFlag::protected_zone) | RegionFlag::cell;
  // An order of 0 or less counts as untold, and the search goes on upwards.
  for (const POLY_BASE* node = zone.region; node; node = node->parent) {
    const POLY_REGN* const region = as_region(node);
    if (region && region->test_flags(kTold) && region->order_index > 0) return region->order_index;
  }
  return {};
}

/// Zones of a tagged document come in its order. Those that it doesn't know stay behind the zone before them.
void sort_tagged_zones(CPage& page) {
  std::vector<std::pair<int, int>> places;  // the order, and where the zone stands now
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    // A zone without an order takes that of the zone before it, or 0 at the start. Untold, 4,
    // untold, 2 gives 0, 4, 4, 2, and the zones then stand as first, fourth, second, third. The
    // position as second value decides between equal orders, so the follower stays behind its
    // leader.
    places.emplace_back(told_order(page.OCRZone(i)).value_or(places.empty() ? 0 : places.back().first), i);
  }
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const int next = static_cast<int>(std::min_element(places.begin() + i, places.end()) - places.begin());
    if (next == i) continue;
    // Swapped along with the zones, so that each entry still describes the zone at its index.
    std::swap(places[i], places[next]);
    page.SwapOCRZones(i, next);
  }
}

void show_blocks(const PageBlocks& blocks) {
  constexpr int kTextPen = pen::cyan, kNonTextPen = pen::red, kPicturePen = pen::blue;
  const auto window = open_debug_image_window("ZConv: block_list");
  if (!window) return;
  for (const POLY_REGN* region : blocks.text_regions) {
    draw_poly(*region, window.get(), region->region_type == TEXT_REGN ? kTextPen : kNonTextPen);
  }
  for (const POLY_REGN* region : blocks.other_regions) {
    const bool is_picture = region->region_type == GRAPHIC_REGN || region->region_type == PICTURE_REGN;
    if (is_picture) draw_poly(*region, window.get(), kPicturePen);
  }
  window->update();
}

}  // namespace

RECERR convert_blocks_to_zones(CPage& page, const PageBlocks& blocks) {
  if (blocks.descriptor & kNoBlockZones) return 0;
  if (zconv_debug_displayzones) show_blocks(blocks);

  inherit_user_zones(blocks.text_regions, Flags(RegionFlag::protected_zone) | RegionFlag::cell);
  inherit_user_zones(blocks.other_regions, RegionFlag::protected_zone);
  refresh_closed_zones(page, blocks);

  for (POLY_REGN* region : blocks.text_regions) {
    // A region whose box is still the default one has no place on the page.
    const bool is_text = region->region_type == TEXT_REGN && region->box != I2BOX();
    if (is_text && !is_read_elsewhere(page, *region, blocks)) add_text_zone(page, *region, blocks);
  }
  for (const POLY_REGN* region : blocks.other_regions) {
    if (region->region_type == TABLE_REGN) refresh_table_zone(page, *region, blocks.palette);
  }
  const bool find_rotated = find_rotated_text && !(blocks.options & page_option::no_rotated_blocks);
  if (find_rotated) make_rotated_text_zones(page, blocks.other_regions, blocks.palette);
  make_graphic_zones(page, blocks.other_regions, find_rotated);
  sort_zones(page);
  // After the sort by number, because a zone that the document doesn't know follows whichever zone
  // stands before it at this moment.
  if (page.GetPreprocFlags().has(PreprocFlag::Tagged)) sort_tagged_zones(page);

  if (zconv_debug_displayzones) {
    show_zones(&page, PIXELS(page.GetImage(kBilevelImage)), "Zconv: text & graphic zones");
  }
  return 0;
}

}  // namespace tevk
