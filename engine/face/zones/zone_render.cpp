#include "engine/face/zones/zone_render.h"

#include <utility>

#include "engine/colour/zone_rendering.h"
#include "engine/debug/page_view.h"
#include "engine/face/engine_context.h"
#include "engine/params/pipeline.h"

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
