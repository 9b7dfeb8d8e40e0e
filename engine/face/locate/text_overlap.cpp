/*
 * Measures how much of a PDF page's drawn graphics lies under its zones, and how much of that
 * under text or tables alone. Bounding boxes are first merged with their neighbours, so the gaps
 * between them count as covered. A true answer makes locate_by_road keep the zones it has.
 */
#include "engine/face/locate/text_overlap.h"

#include <algorithm>
#include <vector>

#include "engine/model/regions/rect_area.h"
#include "host/page/page.h"

namespace tevk {
namespace {

// A share of the covered area, not of all graphics, and it must be exceeded: of 1000 covered
// pixels 570 are too few, 571 enough.
constexpr int kLeastTextPercent = 57;

bool is_text_or_table(const CZone& zone) {
  return zone.type != WT_GRAPHIC && zone.type != WT_AUTO && zone.type != WT_IGNORE;
}

/// Seven thirtieths of an inch: rectangles this near belong together.
I2COORD margins_of(const CImage& image) { return {image.x_resolution() * 7 / 30, image.y_resolution() * 7 / 30}; }

tagRECT widened(const tagRECT& rect, I2COORD margin) {
  // A side that would reach zero or less stays put: with a margin of 70, 100 moves to 30 but 50
  // remains 50.
  const auto moved = [](int side, int by) { return side > by ? side - by : side; };
  return {moved(rect.left, margin.x), moved(rect.top, margin.y), rect.right + margin.x, rect.bottom + margin.y};
}

void merge_near(std::vector<tagRECT>& rects, I2COORD margin) {
  for (std::size_t i = 0; i < rects.size();) {
    const tagRECT around = widened(rects[i], margin);
    // Both rectangles are widened, so the reach is double: at 300 dpi the margin is 70, and gaps
    // just under 140 pixels can close.
    const auto near = std::find_if(rects.begin() + static_cast<std::ptrdiff_t>(i) + 1, rects.end(),
                                   [&](const tagRECT& r) { return rect_overlap_area(around, widened(r, margin)) > 0; });
    if (near == rects.end()) {
      ++i;
      continue;
    }
    tagRECT& rect = rects[i];
    rect = {std::min(rect.left, near->left), std::min(rect.top, near->top), std::max(rect.right, near->right),
            std::max(rect.bottom, near->bottom)};
    rects.erase(near);
    i = 0;  // the larger one may reach those that were passed
  }
}

}  // namespace

bool text_covers_graphics(const CPage& page) {
  const PdfPageInfo* pdf = page.GetPdfInfo();
  if (!pdf || pdf->graphics.empty()) return true;
  std::vector<tagRECT> all, text;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    all.push_back(zone.bounding_rect());
    if (is_text_or_table(zone)) text.push_back(zone.bounding_rect());
  }
  const I2COORD margin = margins_of(*page.GetImage(kBilevelImage));
  merge_near(all, margin);
  merge_near(text, margin);
  const int64_t covered = rect_list_overlap_area(all, pdf->graphics);
  const int64_t by_text = rect_list_overlap_area(text, pdf->graphics);
  return covered > 0 && by_text * 100 > covered * kLeastTextPercent;
}

}  // namespace tevk
