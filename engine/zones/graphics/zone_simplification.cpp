/*
 * Replaces the plain graphic zones of a page by zones with simpler rectangles. SimplifyZones
 * gathers the old rectangles, cuts them against other zones and frame borders, has them fitted
 * into groups and makes one zone of each group; trimming, merging in frames and cutting of lines
 * follow. The zones stay as they were until replace_graphics, so the early returns before it lose
 * nothing. A page with an original image takes a shorter way that only merges and trims, and with
 * zone_NewCon off no zone changes.
 */
#include "engine/zones/graphics/zone_simplification.h"

#include <algorithm>
#include <vector>

#include "engine/debug/page_view.h"
#include "engine/model/regions/rect_sets.h"
#include "engine/params/zones.h"
#include "engine/zones/graphics/fit_graphic_rects.h"
#include "engine/zones/graphics/merged_graphics.h"
#include "engine/zones/reading_image.h"
#include "engine/zones/zone_coordinates.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr double kWholePageShare = 0.77;  // of the page that graphics cover from which on all of it is one

// Every rectangle is held against all others: more would take longer than reading the page, and be no plainer after.
constexpr size_t kMostRects = 300;

using Rects = std::vector<tagRECT>;

// Decides which zones are gathered, which are obstacles and which get deleted. These uses must
// agree, or a zone could vanish without a replacement or be an obstacle to itself.
bool is_plain_graphic(const CZone& zone) {
  return zone.type == WT_GRAPHIC &&
         !zone.Zflags.has_any(Flags(ZoneFlag::User) | ZoneFlag::Protected | ZoneFlag::Vertical);
}

void show_zones_if_wanted(CPage& page, const char* caption) {
  if (zone_Display) show_zones(&page, PIXELS(page.GetImage(kOcrImage)), caption);
}

Rects graphics_of(const CPage& page, const CImage& image) {
  Rects rects;
  int64_t area = 0;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (!is_plain_graphic(page.OCRZone(i))) continue;
    for (const tagRECT& rect : page.OCRZone(i).rects()) {
      rects.push_back(rect);
      area += rect.area();
    }
  }
  const tagRECT whole{0, 0, image.x_size(), image.y_size()};
  // Overlapping rectangles count twice in the sum. On an image of 2000 by 3000 pixels, a sum above
  // 4,620,000 gives a single rectangle for the whole page.
  return static_cast<double>(area) > kWholePageShare * static_cast<double>(whole.area()) ? Rects{whole} : rects;
}

/// The borders of a frame: left, right, top, bottom.
std::array<tagRECT, 4> border_strips(const CELL_INFO& frame, const CImage& image) {
  // A side of width 6 reaches 3 pixels either way. Widths 0 to 3 give 1, so a side without a drawn
  // line still holds graphics back.
  const auto half = [&frame](Side side) { return frame.side_widths[side] >= 4 ? frame.side_widths[side] / 2 : 1; };
  const auto& [left, top, right, bottom] = frame.rect;
  const int width = image.x_size(), height = image.y_size();
  return {{{std::max(left - half(kLeft), 0), top, std::min(left + half(kLeft), width), bottom},
           {std::max(right - half(kRight), 0), top, std::min(right + half(kRight), width), bottom},
           {left, std::max(top - half(kTop), 0), right, std::min(top + half(kTop), height)},
           {left, std::max(bottom - half(kBottom), 0), right, std::min(bottom + half(kBottom), height)}}};
}

/// What pictures must not cover: all other zones, and the borders of frames.
Rects obstacles_of(const CPage& page, const CImage& image) {
  Rects rects;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (!is_plain_graphic(zone)) rects.insert(rects.end(), zone.rects().begin(), zone.rects().end());
  }
  for (int i = 0; i < page.FrameCount(); ++i) {
    const auto strips = border_strips(page.Frame(i), image);
    rects.insert(rects.end(), strips.begin(), strips.end());
  }
  return rects;
}

Rects cut_graphics(const Rects& graphics, const GraphicGround& ground) {
  const int dx = ground.x_resolution, dy = ground.y_resolution;
  CutRects cut = rects_combine(graphics, ground.obstacles, dx / 40, dy / 40);
  if (cut.is_cut) {
    // At 300 dpi the first two limits are 10 pixels on a textual page and 60 on others.
    const RebuildLimits limits =
        ground.is_textual ? RebuildLimits{dx / 30, dy / 30, 100} : RebuildLimits{dx / 5, dy / 5, 20};
    cut.rects = rects_rebuild(cut.rects, limits);
  }
  // A top of kGoesOn means that the rectangle starts where the one before it in the list ends, so
  // the list must keep its order up to here. The first has none before it.
  for (size_t i = 1; i < cut.rects.size(); ++i) {
    if (cut.rects[i].top == kGoesOn) cut.rects[i].top = cut.rects[i - 1].bottom;
  }
  // A plain return would copy the vector, since it is a member of a local and not a local itself.
  return std::move(cut.rects);
}

void replace_graphics(CPage& page, const std::vector<Rects>& zones) {
  // Goes from the back, so that a deletion doesn't shift the zones still to be visited.
  for (int i = page.OCRZoneCount() - 1; i >= 0; --i) {
    if (is_plain_graphic(page.OCRZone(i))) delete_zone_and_letters(page, i);
  }
  for (const Rects& rects : zones) {
    CZone zone;
    zone.type = WT_GRAPHIC;
    zone.order = -1;
    zone.was_located = true;
    zone.SetRects(rects);
    page.InsertOCRZone(page.OCRZoneCount(), zone);
  }
}

}  // namespace

void SimplifyZones(CPage& page) {
  if (!zone_NewCon) return show_zones_if_wanted(page, "SimplifyZones");
  if (page.GetImage(kOriginalImage)) {
    merge_overlapping_graphic_zones(page);
    trim_graphic_zone_strips(page);
    return;
  }
  const CImage* image = reading_image(page);
  if (!image) return;
  show_zones_if_wanted(page, "Before SimplifyZones");
  const Rects graphics = graphics_of(page, *image);
  if (graphics.empty() || graphics.size() > kMostRects) return;
  // The ground only refers to this list, which therefore has to live until the rectangles are
  // fitted.
  const Rects obstacles = obstacles_of(page, *image);
  const GraphicGround ground{obstacles, image->x_resolution(), image->y_resolution(), page.isTextualPdf()};
  Rects rects = cut_graphics(graphics, ground);
  // Cutting can split rectangles, so the limit is checked again before the costly fitting and
  // before any zone is deleted.
  if (rects.size() > kMostRects) return;
  replace_graphics(page, fit_graphic_rects(std::move(rects), ground));
  trim_graphic_zone_strips(page);
  merge_framed_graphics(page);
  // Comes after the steps that still change graphics, so that lines are cut at their final places.
  cut_lines_at_graphics(page);
  show_zones_if_wanted(page, "After SimplifyZones");
}

}  // namespace tevk
