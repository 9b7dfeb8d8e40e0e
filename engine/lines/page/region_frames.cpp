/*
 * Walks the regions and appends four edge lines to the page for each box that qualifies by type or
 * colour and has no frame width. Tables and cells get no edges themselves but are searched for
 * such boxes. A region that is framed isn't searched further, nor is one of another type.
 */
#include "engine/lines/page/region_frames.h"

#include "engine/model/outlines/node_colour.h"
#include "engine/model/regions/region.h"
#include "host/page/page.h"

namespace tevk {
namespace {

void add_box_frame_lines(CPage& page, const I2BOX& box) {
  const auto add_edge = [&page](int x1, int y1, int x2, int y2, Flags<PageLineFlag> flags) {
    RLINE edge;
    edge.x1 = x1, edge.y1 = y1, edge.x2 = x2, edge.y2 = y2;
    // This style also keeps the edges from being paired by find_and_create_double_lines, which
    // takes only simple lines.
    edge.style = PageLineStyle::FrameEdge;
    edge.flags = flags;
    page.AppendLine(edge);
  };
  add_edge(box.left, box.bottom, box.right, box.bottom, PageLineFlag::Bottom);
  add_edge(box.left, box.top, box.right, box.top, PageLineFlag::Top);
  add_edge(box.left, box.top, box.left, box.bottom, Flags(PageLineFlag::Left) | PageLineFlag::Vertical);
  add_edge(box.right, box.top, box.right, box.bottom, Flags(PageLineFlag::Right) | PageLineFlag::Vertical);
}

bool is_of_table(const POLY_REGN& region) {
  return region.region_type == CONT_TABLE_REGN || region.region_type == CELL_REGN || region.region_type == TABLE_REGN;
}

// Looks at the direct parent only; text that lies in a cell doesn't count.
bool is_text_in_table(const POLY_REGN& region) {
  const POLY_REGN* above = as_region(region.parent);
  return region.region_type == TEXT_REGN && above && above->region_type == TABLE_REGN;
}

/// Where a colour ends on a scan, a rule often runs beside it, which the edge would replace.
bool is_coloured_box(const CPage& page, const POLY_REGN& region) {
  // A frame width other than 0 means that the region has lines of its own.
  if (region.frame_width != 0) return false;
  if (region.region_type == BOX_REGN) return true;
  // Such a region needs all of these: an original image on the page, a known colour and a
  // rectangular shape.
  return page.GetImage(kOriginalImage) && region.region_type == CONT_REGN && region.get_color() != kNoColour &&
         region.test_shape(ShapeFlag::rectangular);
}

void add_region_frames_in(CPage& page, const POLY_REGN& holder) {
  for (const POLY_BASE* child : holder.children) {
    const POLY_REGN* region = as_region(child);
    if (!region) continue;
    // Text in a table is searched like a cell, as a coloured box may lie within it.
    if (is_of_table(*region) || is_text_in_table(*region)) {
      add_region_frames_in(page, *region);
    } else if (is_coloured_box(page, *region)) {
      add_box_frame_lines(page, region->box);
    }
  }
}

}  // namespace

void add_region_frames(CPage& page, const ISLIST<POLY_REGN>& regions) {
  const int page_height = page.GetImage(kBilevelImage)->y_size();
  for (const POLY_REGN* region : regions) {
    // A region that reaches the top or bottom of the page is skipped with all it holds. The left
    // and right sides aren't tested, nor are the boxes found deeper down.
    if (region->box.top == 0 || region->box.bottom == page_height) continue;
    if (is_of_table(*region)) {
      add_region_frames_in(page, *region);
    } else if (is_coloured_box(page, *region)) {
      add_box_frame_lines(page, region->box);
    }
  }
}

}  // namespace tevk
