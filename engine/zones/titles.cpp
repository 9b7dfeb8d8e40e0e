/*
 * Finds words in thick strokes on the bilevel image, and separately makes zones of titles.
 * detect_titles blanks what user zones already settle, searches the rest at a reduced size, and
 * sends the findings to debug windows and a log; its return value is an empty list on every path.
 * insert_title_zones works on the list its caller passes, and adds a zone for each title that the
 * present zones leave room for.
 */
#include "engine/zones/titles.h"

#include <algorithm>
#include <fstream>

#include "engine/params/pipeline.h"
#include "engine/params/zones.h"
#include "host/base/settings.h"
#include "host/image/debug_window.h"
#include "host/image/scale.h"
#include "host/image/shapes/ink_parts.h"
#include "host/page/page.h"
#include "host/page/page_descriptor.h"

namespace tevk {
namespace {

constexpr int kLeastSide = 256;  // pixels of a page with titles

bool is_auto(const CZone& zone) { return zone.type == WT_AUTO; }

// Block zones that are allowed and searched for text are enough; otherwise at least one user zone
// must be automatic.
bool is_searched(const CPage& page) {
  const uint32_t descriptor = page.GetPageDescriptor();
  if (!(descriptor & kNoBlockZones) && text_search(descriptor) != kNotSearched) return true;
  bool has_auto = false;
  for (int i = 0; i < page.UserZoneCount(); ++i) has_auto = has_auto || is_auto(page.UserZone(i));
  return has_auto;
}

/// The page without what the user told the content of.
CImage title_image(const CPage& page) {
  // Works on a copy, so the page's own image keeps its ink. The image must exist, which
  // detect_titles checks first.
  CImage image = *page.GetImage(kBilevelImage);
  for (int i = 0; i < page.UserZoneCount(); ++i) {
    if (is_auto(page.UserZone(i))) continue;
    for (const tagRECT& rect : page.UserZone(i).rects()) image.ClearRect(rect);
  }
  return image;
}

/// Words with strokes so thick that they outlast it when the page is made so small that letters run together.
std::vector<tagRECT> DecompForTitle(const CImage& image) {
  constexpr int kAround = 20, kAbove = 10;  // pixels
  const int resolution = image.x_resolution();
  // Brings pages to a similar small scale: 300 dpi is divided by 8 and 200 dpi by 6, giving about
  // 37 and 33 dpi.
  const int factor = resolution >= 240 ? 8 : resolution >= 180 ? 6 : resolution >= 130 ? 4 : resolution >= 80 ? 3 : 1;
  const I2COORD size(image.x_size() / factor, image.y_size() / factor);
  const CImage print = GetImageArea(image, {}, size, StretchMode::darkest);
  std::vector<tagRECT> titles;
  // The darkest copy lets letters run together into words, and the lightest keeps only ink that
  // fills a whole reduced pixel. Boxes are scaled back and widened: with factor 8, a box at 10..40
  // across becomes 60..340, clipped to the image.
  for (const auto& [box, pixels] : find_marked_parts(print, GetImageArea(image, {}, size, StretchMode::lightest)))
    titles.push_back(image.clip({factor * box.left - kAround, factor * box.top - kAbove, factor * box.right + kAround,
                                 factor * box.bottom + kAbove}));
  return titles;
}

bool has_room(const CZone& zone, const tagRECT& title, TitlePlace place) {
  // A title wholly inside a zone fits only if that zone is automatic. One that overlaps it in part
  // never fits, and one clear of it fits only with TitlePlace::anywhere.
  if (zone.RectInZone(title)) return is_auto(zone);
  const auto meets = [&title](const tagRECT& rect) { return rect.overlaps(title); };
  return place == TitlePlace::anywhere && std::ranges::none_of(zone.rects(), meets);
}

bool has_room(const CPage& page, const tagRECT& title, TitlePlace place) {
  for (int i = 0; i < page.UserZoneCount(); ++i) {
    if (!has_room(page.UserZone(i), title, place)) return false;
  }
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (!has_room(page.OCRZone(i), title, place)) return false;
  }
  return true;
}

void show(std::string_view caption, const CImage& image, std::span<const tagRECT> titles) {
  const auto window = MANWIN::create_over(PIXELS(const_cast<CImage*>(&image)), caption);
  if (!window) return;
  window->pen_color(pen::red);
  for (const tagRECT& title : titles) window->rectangle(title);
  window->update();
}

}  // namespace

std::vector<tagRECT> detect_titles(const CPage& page) {
  const CImage* ink = page.GetImage(kBilevelImage);
  if (!ink || std::min(ink->x_size(), ink->y_size()) < kLeastSide || !is_searched(page)) return {};
  // The search serves the debug outputs alone, so it is skipped when all of them are off.
  if (!title_displayrect && !title_debug_log && !zconv_debug_displaytempimage) return {};
  const CImage image = title_image(page);
  if (zconv_debug_displaytempimage) show("Title image", image, {});
  const std::vector<tagRECT> found = DecompForTitle(image);
  if (title_displayrect) show("Titles", image, found);
  if (const auto path = title_debug_log ? debug_file("title.txt") : std::nullopt) {
    // Appends, so the titles of several pages gather in one log.
    std::ofstream file(*path, std::ios::app);
    for (const tagRECT& title : found)
      file << title.left << ' ' << title.top << ' ' << title.right << ' ' << title.bottom << '\n';
  }
  return {};
}

void insert_title_zones(CPage& page, TitlePlace place, std::span<const tagRECT> titles) {
  // On a page without any zones has_room finds none that refuses, and would let every title
  // through.
  if (place == TitlePlace::in_zones && page.UserZoneCount() == 0) return;
  std::vector<tagRECT> kept(titles.begin(), titles.end());
  // All titles are tested before the first is inserted; otherwise the zone of one title could keep
  // out the next.
  std::erase_if(kept, [&](const tagRECT& title) { return !has_room(page, title, place); });
  for (const tagRECT& title : kept) {
    CZone zone;
    // Grows the title by a pixel on each side, but left and top stop at 0.
    zone.SetRect({std::max(title.left - 1, 0), std::max(title.top - 1, 0), title.right + 1, title.bottom + 1});
    page.InsertOCRZone(page.OCRZoneCount(), zone);
  }
}

}  // namespace tevk
