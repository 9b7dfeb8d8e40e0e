/*
 * Copies onto a zone what its region knows. set_zone_place does the part that all zones share, and
 * set_zone_from_region calls it and adds marks of text, colour and the link to the region. Flags
 * are set here but never cleared, so a caller that starts from a used zone has to clear old ones
 * first.
 */
#include "engine/face/locate/zone_attributes.h"

#include "host/base/host_settings.h"

namespace tevk {
namespace {

constexpr int kKeepColours = 1;      // of the setting
constexpr int kFirstPlain = 256;     // region colours from here on are no palette indices
constexpr int kInvertedPlain = 257;  // light on dark

// An undefined colour means that the zone keeps the one it has.
Colour paper_colour(const CPage& page, const POLY_REGN& region, const Palette* palette) {
  const int colour = region.get_color();
  if (retain_colour == 0) return kUndefinedColour;
  if (retain_colour == kKeepColours && colour < kFirstPlain) {
    if (!palette) return make_colour(colour, colour, colour);
    // An entry takes three bytes: colour 5 starts at byte 15.
    const uint8_t* entry = palette->data() + 3 * colour;
    return make_colour(entry[0], entry[1], entry[2]);
  }
  if (page.GetImage(kOriginalImage)) return kUndefinedColour;
  return region.test_flags(RegionFlag::inverse) ? kBlack : kWhite;
}

}  // namespace

// An index out of range, such as -1, counts as no user zone.
const CZone* user_zone_of(const CPage& page, const POLY_REGN& region) {
  const bool has_one = region.user_zone >= 0 && region.user_zone < page.UserZoneCount();
  return has_one ? &page.UserZone(region.user_zone) : nullptr;
}

void set_zone_place(CZone& zone, const CPage& page, const POLY_REGN& region) {
  if (const CZone* user_zone = user_zone_of(page, region)) {
    if (user_zone->type != WT_AUTO) zone.Zflags.set(ZoneFlag::User);
    if (!user_zone->field_name.empty()) zone.field_name = user_zone->field_name;
  }
  zone.user_zone_index = region.user_zone;
  // An order of 0 is a real one. With -1 the user zone's index steps in, so a region of user zone
  // 3 gets order 3.
  zone.order = region.order_index >= 0 ? region.order_index : region.user_zone;
  zone.section = static_cast<uint8_t>(region.zone_field);
  if (region.test_flags(RegionFlag::protected_zone)) zone.Zflags.set(ZoneFlag::Protected);
}

void set_zone_from_region(CZone& zone, const CPage& page, POLY_REGN& region, const Palette* palette) {
  set_zone_place(zone, page, region);
  if (region.test_flags(RegionFlag::cell)) zone.Zflags.set(ZoneFlag::Cell);
  if (region.test_flags(RegionFlag::whole_paragraph)) zone.Zflags.set(ZoneFlag::WholeParagraph);
  if (region.test_flags(RegionFlag::inverse)) zone.Zflags.set(ZoneFlag::Inverse);

  const Colour colour = paper_colour(page, region, palette);
  if (colour != kUndefinedColour) zone.colour = colour;
  // After the paper's colour, which this replaces.
  if (region.get_color() == kInvertedPlain) {
    zone.colour = kInvertedColour;
    zone.Zflags.set(ZoneFlag::LightText);
  }
  zone.region = &region;
}

std::vector<tagRECT> clipped_to(const CImage& image, std::vector<tagRECT> rects) {
  for (tagRECT& rect : rects) rect = image.clip(rect);
  return rects;
}

}  // namespace tevk
