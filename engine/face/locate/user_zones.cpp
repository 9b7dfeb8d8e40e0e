#include "engine/face/locate/user_zones.h"

#include <algorithm>
#include <array>
#include <ranges>
#include <string>
#include <vector>

#include "engine/model/outlines/page_tracing.h"
#include "engine/model/regions/region.h"
#include "engine/run/debug_log.h"
#include "engine/zones/zone_regions.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// For pages whose zones stay: between them only pictures are searched.
constexpr uint32_t kGraphicsDescriptor = make_descriptor(kNotSearched, kNotSearched, kSearched);
/// Recognition modules and filling methods that aren't this engine's.
constexpr int kTableReader = 14;
constexpr std::array kForeignFillings = {3, 10, 11};
/// Text is read once for each zone that it lies in, and all zones that overlap are compared.
constexpr int64_t kMostLayers = 20;

bool lies_on(const CZone& zone, const CImage& image) {
  const tagRECT rect = zone.bounding_rect();
  return !rect.is_empty() && image.clip(rect) == rect;
}

/// Hangs a zone's region into the tree. When the zone's parts don't join there are several; the first is answered.
POLY_REGN* add_region_of(const CZone& zone, ZONETYPE type, int user_zone, DLIST<POLY_BASE>& tree) {
  if (zone.rects().size() < 2) {
    auto* region = new POLY_REGN;
    region->set_box(to_box(zone.bounding_rect()));
    add_zone_region(region, {type, user_zone, zone.attribute}, tree);
    return region;
  }
  std::vector<I2BOX> boxes;
  for (const tagRECT& rect : zone.rects()) boxes.push_back(to_box(rect));
  DLIST<POLY_BASE> pieces = boxes_to_union_outline(boxes);
  POLY_REGN* first = as_region(pieces.front());
  add_zone_region_list(pieces, {type, user_zone, zone.parts_attribute}, tree);
  return first;
}

/// Text that runs up or down isn't searched in: its zone is made here. All others are made from the blocks found.
void add_user_zone(CPage& page, int index, DLIST<POLY_BASE>& tree) {
  const CZone& zone = page.UserZone(index);
  const ZONETYPE type = zone.type == WT_VERTTEXT || zone.type == WT_FORM ? WT_FLOW : zone.type;
  POLY_REGN* region = add_region_of(zone, type, index, tree);
  if (type != WT_LEFTTEXT && type != WT_RIGHTTEXT) return;
  CZone made = zone;
  made.order = index;
  made.user_zone_index = index;
  made.region = region;
  made.was_located = true;
  page.InsertOCRZone(page.OCRZoneCount(), made);
}

bool is_read_elsewhere(const CZone& zone) {
  if (zone.type == WT_TABLE) return zone.recognition == kTableReader;
  return zone.type == WT_FLOW && std::ranges::find(kForeignFillings, zone.filling) != kForeignFillings.end();
}

bool lies_in_auto_zone(const CPage& page, const CZone& zone) {
  const int index = zone.user_zone_index;
  return index >= 0 && index < page.UserZoneCount() && page.UserZone(index).type == WT_AUTO;
}

/// Adds the region of a zone that was found before. False when the zone goes, as the block found there replaces it.
bool add_found_zone(CPage& page, int index, DLIST<POLY_BASE>& tree, bool keep_zones) {
  const CZone& zone = page.OCRZone(index);
  const bool counts = keep_zones || zone.type == WT_TABLE || zone.type == WT_FORM || is_read_elsewhere(zone) ||
                      lies_in_auto_zone(page, zone);
  if (!counts || !lies_on(zone, *page.GetImage(kBilevelImage))) return true;
  const bool is_closed = keep_zones || is_read_elsewhere(zone);
  POLY_REGN* region = add_region_of(zone, is_closed ? WT_IGNORE : zone.type, zone.user_zone_index, tree);
  page.SetOCRZoneRegion(index, region);
  if (keep_zones) region->set_flags(RegionFlag::keep, true);
  return is_closed || zone.type != WT_FLOW;
}

/// A table that a caller marked is one, whatever else is searched.
void add_marked_tables(CPage& page, const CImage& image) {
  for (int i = 0; i < page.UserZoneCount(); ++i) {
    CZone table = page.UserZone(i);
    if (table.type != WT_TABLE || !lies_on(table, image)) continue;
    const auto is_known = [&](int zone) { return page.OCRZone(zone).user_zone_index == i; };
    if (std::ranges::any_of(std::views::iota(0, page.OCRZoneCount()), is_known)) continue;
    table.order = table.user_zone_index = i;
    table.was_located = true;
    page.InsertOCRZone(page.OCRZoneCount(), table);
  }
}

/// Tells the debug log which regions overlap one beside them: what lies in both may go to either.
void mark_overlapping_outlines(const POLY_BASE& root) {
  if (!debug_log_is_on()) return;
  for_subtree<const POLY_BASE>(root, [](const POLY_BASE& parent) {
    for (const POLY_BASE* node : parent.children) {
      for (const POLY_BASE* other = node; (other = parent.children.next_of(other));) {
        const I2BOX &a = node->box, &b = other->box;
        if (a.overlaps(b)) debug_log_line("Zones overlap: %d, %d and %d, %d\n", a.left, a.top, b.left, b.top);
      }
    }
  });
}

}  // namespace

RECERR check_user_zones(const CPage& page) {
  const CImage* image = page.GetImage(kBilevelImage);
  if (!image) return 0;
  const auto refuse = [](const std::string& why) {
    return _kRecSetError(kErrZoneLayout, "user_zones", __LINE__, why);
  };
  int64_t area = 0;
  for (int i = 0; i < page.UserZoneCount(); ++i) {
    const CZone& zone = page.UserZone(i);
    if (!lies_on(zone, *image)) return refuse("user zone " + std::to_string(i) + " reaches beyond the image");
    for (const tagRECT& rect : zone.rects()) area += rect.area();
  }
  if (area <= kMostLayers * image->x_size() * image->y_size()) return 0;
  return refuse("the user zones cover the image more than " + std::to_string(kMostLayers) + " times");
}

void AddUserAndGridZones(CPage& page, DLIST<POLY_BASE>& tree, uint32_t descriptor, bool keep_zones) {
  const CImage& image = *page.GetImage(kBilevelImage);
  POLY_REGN& root = make_page_outline(image.x_size(), image.y_size(), tree);
  region_hints_from_zone_flags(root, keep_zones ? kGraphicsDescriptor : descriptor);

  if (!keep_zones) add_marked_tables(page, image);
  const int found_before = page.OCRZoneCount();
  for (int i = 0; i < page.UserZoneCount(); ++i) {
    const CZone& zone = page.UserZone(i);
    const bool counts = keep_zones ? zone.type == WT_IGNORE : zone.type != WT_TABLE;
    if (counts && lies_on(zone, image)) add_user_zone(page, i, tree);
  }
  for (int i = found_before - 1; i >= 0; --i) {
    if (!add_found_zone(page, i, tree, keep_zones)) page.DeleteOCRZone(i);
  }
  mark_overlapping_outlines(root);
}

void validate_table_zones(CPage& page, const ISLIST<POLY_REGN>& other_regions) {
  for (int i = page.OCRZoneCount() - 1; i >= 0; --i) {
    const CZone& zone = page.OCRZone(i);
    if (zone.type != WT_TABLE || zone.Zflags.has(ZoneFlag::User)) continue;
    const I2BOX table = to_box(zone.bounding_rect());
    for (const POLY_REGN* region : other_regions) {
      const bool is_graphic = region->region_type == GRAPHIC_REGN || region->region_type == PICTURE_REGN;
      if (!is_graphic || !table.contains(region->box)) continue;
      page.DeleteOCRZone(i);
      break;
    }
  }
}

void drop_page_colour(CPage& page) {
  if (page.GetPageColor() == kWhite) return;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (zone.type == WT_GRAPHIC || !is_defined(zone.colour)) continue;
    page.SetOCRZoneColor(i, zone.Zflags.has(ZoneFlag::Inverse) ? kBlack : kWhite);
  }
  page.SetPageColor(kWhite);
}

}  // namespace tevk
