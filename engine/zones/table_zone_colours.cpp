#include "engine/zones/table_zone_colours.h"

#include <vector>

#include "engine/model/outlines/node_colour.h"
#include "engine/model/outlines/polygon_rects.h"
#include "engine/model/regions/rect_area.h"
#include "host/page/page.h"

namespace tevk {
namespace {

bool is_uncoloured_table(const CZone& zone) { return zone.type == WT_TABLE && !is_defined(zone.colour); }

/// Whether the rectangles cover more than nine tenths of the other one.
bool nearly_cover(const std::vector<tagRECT>& rects, const tagRECT& rect) {
  return rect_list_overlap_area(rects, std::span(&rect, 1)) > 9 * rect.area() / 10;
}

void colour_tables_on(CPage& page, const POLY_VECT& outline, Colour colour) {
  std::vector<tagRECT> rects;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (!is_uncoloured_table(page.OCRZone(i))) continue;
    if (rects.empty()) rects = polygon_to_rects(outline);
    if (rects.empty()) return;
    if (nearly_cover(rects, page.OCRZone(i).bounding_rect())) page.SetOCRZoneColor(i, colour);
  }
}

}  // namespace

void set_tablezone_colors(CPage& page, const DLIST<POLY_BASE>& colour_regions, const Palette& palette) {
  // From the innermost outwards: what lies nearest behind a table tells its colour.
  for (const POLY_BASE* node : colour_regions) {
    set_tablezone_colors(page, node->children, palette);
    const int index = node->get_color();
    if ((node->kind != POLYT_VECT && node->kind != POLYT_REGN) || index >= kNoColour) continue;
    colour_tables_on(page, static_cast<const POLY_VECT&>(*node), palette_colour(&palette, index));
  }
}

}  // namespace tevk
