/*
 * Fills character outlines into an image by two routes. One goes through the groups that a region
 * and its lines already own; the other walks the tree of outlines and picks objects by whether
 * their boxes overlap a zone with text.
 */
#include "engine/colour/zone_rendering.h"

#include <algorithm>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/page/page.h"

namespace tevk {
namespace {

void render(const POLY_STEP& outline, const PIXELS& image) {
  outline.render_filled(outline.box.left, outline.box.top, image);
}

void render(const DLIST<CHAR_GROUP>& groups, const PIXELS& image) {
  for (const CHAR_GROUP* group : groups) {
    for (const POLY_STEP* outline : group->outlines) render(*outline, image);
  }
}

bool holds_text(const CZone& zone) {
  return zone.region &&
         (zone.type == WT_FLOW || zone.type == WT_TABLE || zone.type == WT_FORM || zone.type == WT_VERTTEXT);
}

}  // namespace

void render_region_groups(const POLY_REGN& region, const PIXELS& image) {
  render(region.groups, image);
  // The blocking record is optional, as is each line's below; without one there is simply less to
  // draw.
  if (const BK_REGN* blocking = bk_regn_of(region.blocking_record.get())) {
    render(blocking->small_groups, image);
    render(blocking->big_groups, image);
  }
  for (const TEXT_LINE* line : region.text_lines) {
    if (const BK_LINE* blocking = bk_line_of(*line)) render(blocking->members, image);
  }
}

void render_outlines_in_zones(const DLIST<POLY_BASE>& tree, const CPage& page, const PIXELS& image) {
  std::vector<I2BOX> areas;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (!holds_text(page.OCRZone(i))) continue;
    for (const tagRECT& rect : page.OCRZone(i).rects()) areas.push_back(to_box(rect));
  }
  std::vector<const POLY_BASE*> open;
  for (const POLY_BASE* top : tree) open.push_back(top);
  while (!open.empty()) {
    const POLY_BASE& node = *open.back();
    open.pop_back();
    // A chain flagged as line_part is opened and its children are tried instead, unless it is a
    // clump as well. The children of an object are not visited, whether it is drawn or not.
    const bool is_object =
        node.kind == POLYT_STEP && (node.test_flag(NodeFlag::clump) || !node.test_flag(NodeFlag::line_part));
    if (!is_object) {
      for (const POLY_BASE* child : node.children) open.push_back(child);
    } else if (std::ranges::any_of(areas, [&node](const I2BOX& area) { return area.overlaps(node.box); })) {
      // One overlapping area is enough for the whole outline to be drawn, including what sticks
      // out of that area.
      render(*as_chain(&node), image);
    }
  }
}

}  // namespace tevk
