#include "engine/zones/titles.h"

#include <algorithm>

#include "host/page/page.h"
#include "host/page/page_descriptor.h"

namespace tevk {
namespace {

/// Whether a title may stand there: beside all zones, or in user zones in which everything is searched.
bool is_free_for_title(const CPage& page, const tagRECT& title) {
  bool is_searched = searched_content(page.GetPageDescriptor()) != kUserZonesDescriptor;
  for (int i = 0; i < page.UserZoneCount(); ++i) {
    const CZone& zone = page.UserZone(i);
    if (!zone.IntersectRect(title)) continue;
    if (zone.type != WT_AUTO || !zone.RectInZone(title)) return false;
    is_searched = true;
  }
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (page.OCRZone(i).IntersectRect(title)) return false;
  }
  return is_searched;
}

}  // namespace

// Where titles are is the host's to tell, and this one doesn't.
std::vector<tagRECT> detect_titles(CPage&) { return {}; }

void insert_title_zones(CPage& page, const std::vector<tagRECT>& titles) {
  for (const tagRECT& title : titles) {
    if (!is_free_for_title(page, title)) continue;
    CZone zone;
    zone.was_located = true;
    zone.SetRect({std::max(title.left - 1, 0), std::max(title.top - 1, 0), title.right + 1, title.bottom + 1});
    page.InsertOCRZone(page.OCRZoneCount(), zone);
  }
}

}  // namespace tevk
