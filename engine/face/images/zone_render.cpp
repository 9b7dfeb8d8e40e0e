#include "engine/face/images/zone_render.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/debug/page_view.h"
#include "engine/face/engine_context.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/params/pipeline.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Takes the region of a zone out of the list: the text itself, or for a table the first text in it.
POLY_REGN* take_region_of(const CZone& zone, ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    const POLY_BASE* claimed = zone.type == WT_TABLE ? region->parent : region;
    if (claimed != zone.region) continue;
    regions.remove(region);
    return region;
  }
  return nullptr;
}

/// Brings the text regions into the order of the zones. Regions without a zone are dropped, and zones whose region is
/// gone lose it.
void sync_zone_regions(PPARSE_CONTEXT& context) {
  CPage& page = context.page;
  ISLIST<POLY_REGN> unclaimed = std::move(context.text_regions);
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (!page.OCRZone(i).region) continue;
    if (POLY_REGN* region = take_region_of(page.OCRZone(i), unclaimed)) {
      context.text_regions.append_at_end(region);
    } else {
      page.SetOCRZoneRegion(i, nullptr);
    }
  }
}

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

/// The characters of a region, in its lines and beside them.
void render_region_groups(const POLY_REGN& region, const PIXELS& image) {
  render(region.groups, image);
  if (const BK_REGN* blocking = bk_regn_of(region.blocking_record.get())) {
    render(blocking->small_groups, image);
    render(blocking->big_groups, image);
  }
  for (const TEXT_LINE* line : region.text_lines) {
    if (const BK_LINE* blocking = bk_line_of(*line)) render(blocking->members, image);
  }
}

/// Every object of the tree that touches a zone with text, except rule lines.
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
    const bool is_object =
        node.kind == POLYT_STEP && (node.test_flag(NodeFlag::clump) || !node.test_flag(NodeFlag::line_part));
    if (!is_object) {
      for (const POLY_BASE* child : node.children) open.push_back(child);
    } else if (std::ranges::any_of(areas, [&node](const I2BOX& area) { return area.overlaps(node.box); })) {
      render(*as_chain(&node), image);
    }
  }
}

}  // namespace

RECERR render_zones_image(CPage& page, bool only_drop_regions) {
  PPARSE_CONTEXT* context = page.GetEngineContext();
  if (context) sync_zone_regions(*context);
  CImage* reading_image = page.GetImage(kOcrImage);
  if (only_drop_regions || !context || !reading_image) return 0;

  reading_image->ClearRect();
  const PIXELS image(reading_image);
  if (zconv_rendering_method == 0) {
    for (const POLY_REGN* region : context->text_regions) render_region_groups(*region, image);
  } else {
    render_outlines_in_zones(context->tree, page, image);
  }
  if (zconv_debug_displayzones) show_zones(&page, image, "Zconv: Clumps & zones");
  return 0;
}

}  // namespace tevk
