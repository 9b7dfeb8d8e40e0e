/*
 * Restricts page images to areas, given either by the user's zones or by a region's outline. For
 * zones, a 1-bit mask is built first and then applied to a colour image or, through
 * keep_common_ink, to a 1-bit one. For outlines, for_spans walks the enclosed stretches of each
 * row, and its callers copy ink or count colour changes there.
 */
#include "engine/model/regions/region_image.h"

#include <algorithm>
#include <array>
#include <vector>

#include "engine/model/outlines/vector_outline.h"
#include "engine/params/model.h"
#include "host/image/bit_rows.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// User zones apply in this order: where they overlap, the later kind holds.
struct ZonePass {
  std::span<const ZONETYPE> types;
  // Whether zones of these types add their area to the mask or take it away.
  bool searched;
};
constexpr std::array kAnything = {WT_AUTO};
constexpr std::array kGraphics = {WT_GRAPHIC};
constexpr std::array kText = {WT_FLOW, WT_TABLE};
constexpr std::array kNotForText = {WT_IGNORE, WT_VERTTEXT, WT_LEFTTEXT, WT_RIGHTTEXT};
constexpr std::array<ZonePass, 4> kZonePasses = {
    {{kAnything, true}, {kGraphics, false}, {kText, true}, {kNotForText, false}}};

/// Calls `visit(y, left, right)` for what the outline encloses of the image, without what its children cover.
template <class Visit>
void for_spans(const PIXELS& image, const POLY_VECT& region, const Visit& visit) {
  const int left = std::max<int>(region.box.left, 0);
  const int right = std::min<int>(region.box.right, image.x_size());
  const int bottom = std::min<int>(region.box.bottom, image.y_size());
  POLY_SCAN scan(region, true);
  for (int y = std::max<int>(region.box.top, 0); y < bottom; ++y) {
    const std::span<const int16_t> crossings = scan.row_spans(y);
    // Crossings pair up as start and end. Clipping can turn a span around: 120 to 140 in an image
    // 100 wide becomes 120 to 100, which a visitor has to count as empty.
    for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
      visit(y, std::max<int>(crossings[i], left), std::min<int>(crossings[i + 1], right));
  }
}

}  // namespace

std::optional<CImage> make_user_zone_mask(const PIXELS& image) {
  const CPage* page = image.get_cpage();
  if (!page) return {};
  const uint32_t searched = searched_content(page->GetPageDescriptor());
  if (searched == kAutomaticDescriptor && page->UserZoneCount() == 0) return {};
  CImage mask(image.x_size(), image.y_size(), 1);
  // Unless only user zones are searched, the whole page starts as allowed, and the zones then
  // change it.
  if (searched != kUserZonesDescriptor) mask.SetRect();
  // The passes form the outer loop, so the kind of a zone decides over overlaps, not its place in
  // the page's list.
  for (const ZonePass& pass : kZonePasses) {
    for (int i = 0; i < page->UserZoneCount(); ++i) {
      const CZone& zone = page->UserZone(i);
      if (std::ranges::find(pass.types, zone.type) == pass.types.end()) continue;
      set_or_clear_rects(mask, zone.rects(), pass.searched);
    }
  }
  if (!zconv_retainrulelines) {
    std::vector<tagRECT> rules;
    for (const RLINE& line : page->Lines()) {
      // Rounded up, so that a line of width 1 still gets an area; width 3 at y 100 clears rows 98
      // to 102. This comes after the zones and so cuts into them too.
      const int beside = (line.width + 1) / 2;
      rules.push_back({line.x1 - beside, line.y1 - beside, line.x2 + beside, line.y2 + beside});
    }
    set_or_clear_rects(mask, rules, false);
  }
  return mask;
}

void mask_colour_image(const PIXELS& image, const CImage& mask) {
  for (int y = 0; y < image.y_size(); ++y) {
    uint8_t* pixels = image.image_data(0, y);
    for_bytes_of_row(mask.row(y), 0, image.x_size(), [pixels](uint8_t byte, uint8_t wanted, int x) {
      // Picks the wanted pixels without ink, leftmost bit first: mask byte 0xF0 with wanted 0xFF
      // leaves 0x0F, so pixels x + 4 to x + 7 are overwritten.
      for (uint8_t masked = wanted & ~byte, bit = 0x80; masked; bit >>= 1, ++x) {
        if (masked & bit) pixels[x] = kMaskedOut;
        masked &= ~bit;
      }
    });
  }
}

CImage cut_out_region_image(const PIXELS& image, const POLY_VECT& region) {
  CImage cut(image.x_size(), image.y_size(), 1, image.x_resolution(), image.y_resolution());
  for_spans(image, region, [&](int y, int left, int right) {
    const uint8_t* ink = image.image_data(0, y);
    // Adds bits instead of assigning the byte, since two spans of a row can share one.
    for_bytes_of_row(cut.row(y), left, right, [ink](uint8_t& byte, uint8_t mask, int x) { byte |= ink[x / 8] & mask; });
  });
  return cut;
}

bool is_scanned_image(const PIXELS& image, const POLY_VECT& region) {
  int64_t changes = 0, area = 0;
  for_spans(image, region, [&](int y, int left, int right) {
    const uint8_t* row = image.image_data(0, y);
    for (int x = left + 1; x < right; ++x) changes += row[x] != row[x - 1];
    area += std::max(right - left, 0);
  });
  // With a setting of 10, 50 changes among 400 pixels make a scan, as 500 is above 400. An empty
  // outline gives 0 on both sides and is none.
  return changes * cpparse_scannedimage > area;
}

void keep_common_ink(CImage& ink, const PIXELS& image) {
  for (int y = 0; y < ink.y_size(); ++y) {
    const uint8_t* other = image.image_data(0, y);
    // Keeps a bit only if both have it: 0xF0 and 0x3C leave 0x30.
    for_bytes_of_row(ink.row(y), 0, ink.x_size(), [other](uint8_t& byte, uint8_t, int x) { byte &= other[x / 8]; });
  }
}

}  // namespace tevk
