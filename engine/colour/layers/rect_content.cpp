/*
 * Judges what areas of a page hold by counting pixels: dark and light ones, grey levels, or ink
 * against paper. It also widens rectangles until their surroundings are clear, and finds the text
 * zone around a rectangle. The test for a uniform area and the debug view share one measure, so
 * that the view shows how regions would be judged.
 */
#include "engine/colour/layers/rect_content.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "engine/colour/palette_views.h"
#include "engine/model/outlines/polygon_rects.h"
#include "engine/params/colour.h"
#include "engine/run/debug_log.h"
#include "host/image/debug_window.h"
#include "host/image/ink/binarise.h"
#include "host/image/measures.h"
#include "host/image/scale.h"
#include "host/page/page.h"

namespace tevk {
namespace {

// One kind must have nine times the pixels of the other: 900 to 100 is uniform, 890 to 110 isn't.
// An area without pixels counts as uniform.
bool is_uniform(const POLY_VECT& area, const CImage& ink) {
  int64_t paper = 0, set = 0;
  for (const tagRECT& rect : polygon_to_rects(area)) {
    const std::array<uint32_t, 256> pixels = ImageHistogram(ink, ink.clip(rect));
    paper += pixels[0];
    set += pixels[1];
  }
  return std::max(paper, set) >= 9 * std::min(paper, set);
}

constexpr char kBackground[] = "Binarized Background Image";

}  // namespace

DarkLightPixels count_dark_light_pixels(const CImage& colours, const tagRECT& area) {
  constexpr int kDark = 65, kLight = 200;
  DarkLightPixels found;
  const tagRECT inside = colours.clip(area);
  for (int y = inside.top; y < inside.bottom; ++y) {
    for (int x = inside.left; x < inside.right; ++x) {
      // Reads three bytes for a pixel, so the image must have 24 bits. Strong colours are neither
      // dark nor light: pure red has a high of 255 and a low of 0.
      const auto [low, high] = std::ranges::minmax(std::span(colours.row(y) + 3 * x, 3));
      found.dark += high < kDark;
      found.light += low > kLight;
    }
  }
  return found;
}

// Gives -1 for an area off the image, 1 for many grey levels, 2 for few with one that prevails,
// and 0 for few without.
int rect_histogram_class(const CImage& grey, const tagRECT& area) {
  constexpr int kMany = 5, kNearlyAll = 16;
  if (grey.clip(area).is_empty()) return -1;
  std::array<uint32_t, 256> levels = ImageHistogram(grey, grey.clip(area));
  // Sorted by size, the first zero tells how many levels are in use.
  std::ranges::sort(levels, std::greater());
  const auto used = static_cast<int>(std::ranges::find(levels, 0U) - levels.begin());
  // Adding one avoids a division by zero when there is a single level. Counts of 800 and 49 give
  // 16, which prevails; 790 and 49 give 15, which doesn't.
  const auto ratio = static_cast<int>(levels[0] / (levels[1] + 1));
  debug_log_line("%d,%d,%d,%d:  %d,%d", area.left, area.top, area.right, area.bottom, used, ratio);
  if (used >= kMany) return 1;
  return ratio < kNearlyAll ? 0 : 2;
}

// Moves the sides outwards one after the other, each along the sides as they are by then; a side
// that is done isn't looked at again. Tells whether the area changed.
bool grow_rect_to_white_margin(const CImage& colours, tagRECT& area, int margin) {
  const auto is_clear = [&colours](const tagRECT& band) {
    const tagRECT inside = colours.clip(band);
    for (int y = inside.top; y < inside.bottom; ++y) {
      for (int x = inside.left; x < inside.right; ++x) {
        // Only a first channel of exactly zero stops a band from being clear.
        if (colours.row(y)[3 * x] == 0) return false;
      }
    }
    return true;
  };
  const tagRECT before = area;
  auto& [left, top, right, bottom] = area;
  while (left > 0 && !is_clear({left - margin, top, left, bottom})) --left;
  while (top > 0 && !is_clear({left, top - margin, right, top})) --top;
  while (right < colours.x_size() && !is_clear({right, top, right + margin, bottom})) ++right;
  while (bottom < colours.y_size() && !is_clear({left, bottom, right, bottom + margin})) ++bottom;
  return area != before;
}

bool binarized_background_is_uniform(const POLY_VECT& area, const CImage& ink) {
  if (mrc_showsteps) show_image(ink, kBackground, std::array{ShownBox{area.box, pen::red}});
  return is_uniform(area, ink);
}

void show_binarized_background(const ISLIST<POLY_REGN>& regions, const CImage& page, const CImage& colours) {
  if (!mrc_showsteps) return;
  // Regions are in page pixels, so the ink is brought to the size of the page.
  const CImage ink = GetImageArea(binarise(colours), {}, I2COORD(page.x_size(), page.y_size()));
  std::vector<ShownBox> pictures;
  for (const POLY_REGN* region : regions) {
    if (region->region_type != PICTURE_REGN) continue;
    pictures.push_back({region->box, is_uniform(*region, ink) ? pen::cyan : pen::red});
  }
  show_image(ink, kBackground, pictures);
}

// The search starts at `index` and wraps around: from 2 among three zones it goes 2, 0, 1. The
// caller's `index` moves to the zone found, even when that has no region and the answer is false.
bool find_zone_containing_rect(const tagRECT& area, const CPage& page, int& index) {
  const int count = page.OCRZoneCount();
  for (int i = 0; i < count; ++i) {
    const int at = (index + i) % count;
    const CZone& zone = page.OCRZone(at);
    const bool holds_text =
        zone.type == WT_FLOW || zone.type == WT_TABLE || zone.type == WT_FORM || zone.type == WT_VERTTEXT;
    if (!holds_text || !zone.RectInZone(area)) continue;
    index = at;
    return zone.region != nullptr;
  }
  return false;
}

}  // namespace tevk
