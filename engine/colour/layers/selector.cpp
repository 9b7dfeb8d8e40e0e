/*
 * Builds the 1-bit mask of a page's foreground, and holds two filters that change an image in
 * place. Text zones are copied from a picture of the ink that with_light_text has prepared, other
 * zones are blanked, and the ink of rule lines is added on top. Zones are drawn from the largest
 * to the smallest, so their order decides what is left where they overlap. Between the longer
 * steps the work can be cancelled.
 */
#include "engine/colour/layers/selector.h"

#include <algorithm>
#include <array>
#include <functional>
#include <vector>

#include "engine/colour/layers/light_text.h"
#include "engine/lines/line_removal_trace.h"
#include "engine/model/outlines/outline_ink.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/run/run_state.h"
#include "host/image/measures.h"
#include "host/image/morphology.h"
#include "host/page/page.h"

namespace tevk {
namespace {

// The image comes by value: the tracing gets a view that it can write through, and the page's own
// image has to stay as it is.
void add_rule_lines(CImage ink, CImage& selector) {
  OwnedNodes tree = make_text_page(ink.x_size(), ink.y_size());
  trace_and_separate_lines(PIXELS(&ink), tree, {});
  end_if_cancelled();
  add_ink_of_lines(tree, selector);
}

bool holds_text(const CZone& zone) { return zone.type != WT_GRAPHIC && zone.type != WT_IGNORE; }

/// A table may be called inverse for the sake of its heading.
bool is_mostly_ink(const CImage& ink, const tagRECT& area) {
  const std::array<uint32_t, 256> pixels = ImageHistogram(ink, area);
  return pixels[1] > pixels[0];
}

// The pointers lead into the page, so its zones must not change while the list is in use. Zones of
// equal area keep their page order.
std::vector<const CZone*> zones_by_size(const CPage& page) {
  std::vector<const CZone*> zones;
  for (int i = 0; i < page.OCRZoneCount(); ++i) zones.push_back(&page.OCRZone(i));
  std::ranges::stable_sort(zones, std::greater(), [](const CZone* zone) { return zone->bounding_rect().area(); });
  return zones;
}

}  // namespace

CImage selector_from_zones(const CPage& page) {
  const CImage& ink = *page.GetImage(kOcrImage);
  const std::vector<const CZone*> zones = zones_by_size(page);
  std::vector<tagRECT> areas;
  for (const CZone* zone : zones) {
    if (holds_text(*zone)) areas.insert(areas.end(), zone->rects().begin(), zone->rects().end());
  }
  const CImage text = with_light_text(ink, areas);
  end_if_cancelled();
  CImage selector(ink.x_size(), ink.y_size(), 1, ink.x_resolution(), ink.y_resolution());
  // Where zones overlap, the smaller one tells what there is.
  for (const CZone* zone : zones) {
    for (const tagRECT& rect : zone->rects()) {
      // An inverse zone with more paper than ink, such as a table with only a dark heading, is
      // copied from `text` and not inverted.
      const bool is_light = zone->Zflags.has(ZoneFlag::Inverse) && is_mostly_ink(ink, rect);
      selector.CopyRect({rect.left, rect.top}, is_light ? ink : text, rect);
      if (is_light) selector.InvertRect(rect);
      if (!holds_text(*zone)) selector.ClearRect(rect);
    }
  }
  end_if_cancelled();
  // Lines come last, since copying or clearing a zone after them would wipe them out.
  add_rule_lines(*page.GetImage(kBilevelImage), selector);
  return selector;
}

void dilate_three_times(CImage& ink) {
  for (int i = 0; i < 3; ++i) ImgDilatation8(ink);
}

void mrc_filter_2x2(CImage& image) {
  constexpr int kSmallest = 3;
  const int channels = image.bits_per_pixel() / 8, height = image.y_size();
  if (channels == 0 || image.x_size() < kSmallest || height < kSmallest) return;
  const int end = image.x_size() * channels, last = end - channels;
  for (int y = 0; y + 1 < height; ++y) {
    uint8_t* const row = image.row(y);
    const uint8_t* const below = image.row(y + 1);
    for (int i = 0; i < last; ++i) {
      // Works in place because the pixels to the right and below still have their old values.
      // Channel values 10, 20, 30 and 41 give 101 / 4 = 25.
      row[i] = static_cast<uint8_t>((row[i] + row[i + channels] + below[i] + below[i + channels]) / 4);
    }
    for (int i = last; i < end; ++i) row[i] = static_cast<uint8_t>((row[i] + below[i]) / 2);
  }
  // The last row has none below it, so it repeats the smoothed row above.
  std::copy_n(image.row(height - 2), end, image.row(height - 1));
}

}  // namespace tevk
