#include "engine/colour/layers/selector.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "engine/lines/line_removal_trace.h"
#include "engine/model/outlines/outline_ink.h"
#include "engine/model/outlines/page_tracing.h"
#include "host/image/bit_rows.h"
#include "host/page/page.h"

namespace tevk {
namespace {

void add_ink(CImage& target, const CImage& ink) {
  for (std::size_t i = 0; i < target.data().size(); ++i) target.data()[i] |= ink.data()[i];
}

CImage rule_lines(CImage ink) {
  OwnedNodes tree = make_text_page(ink.x_size(), ink.y_size());
  trace_and_separate_lines(PIXELS(&ink), tree, {});
  return ink_of_chains(tree, ink, [](const POLY_BASE& node) { return node.test_flag(NodeFlag::line_part); });
}

std::vector<const CZone*> zones_by_size(const CPage& page) {
  std::vector<const CZone*> zones;
  for (int i = 0; i < page.OCRZoneCount(); ++i) zones.push_back(&page.OCRZone(i));
  std::ranges::stable_sort(zones, std::greater(), [](const CZone* zone) {
    const tagRECT box = zone->bounding_rect();
    return int64_t{box.width()} * box.height();
  });
  return zones;
}

}  // namespace

CImage selector_from_zones(const CPage& page) {
  const CImage& ink = *page.GetImage(kOcrImage);
  const CImage& all_ink = *page.GetImage(kBilevelImage);
  CImage selector(ink.x_size(), ink.y_size(), 1, ink.x_resolution(), ink.y_resolution());
  // Where zones overlap, the smaller one tells what there is.
  for (const CZone* zone : zones_by_size(page)) {
    const bool is_picture = zone->type == WT_GRAPHIC || zone->type == WT_IGNORE;
    const bool is_inverse = zone->Zflags.has(ZoneFlag::Inverse);
    for (const tagRECT& rect : zone->rects()) {
      if (is_picture) {
        selector.ClearRect(rect);
        continue;
      }
      // The image for reading may have been drawn anew, with light text as ink.
      selector.CopyRect({rect.left, rect.top}, is_inverse ? all_ink : ink, rect);
      if (is_inverse) selector.InvertRect(rect);
    }
  }
  add_ink(selector, rule_lines(all_ink));
  return selector;
}

}  // namespace tevk
