// Zones and frames with their colours.
#include <algorithm>
#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "engine/debug/dump_text.h"
#include "engine/debug/page_view.h"
#include "host/base/file_bytes.h"
#include "host/base/settings.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kFramePen = pen::red;

// An undefined colour counts as white, in the text as well as in the drawing, so both agree on
// what the page looks like.
Colour shown(Colour colour) { return is_defined(colour) ? colour : kWhite; }

const char* type_name(ZONETYPE type) {
  switch (type) {
    case WT_FLOW:
      return "WT_FLOW";
    case WT_TABLE:
      return "WT_TABLE";
    case WT_GRAPHIC:
      return "WT_GRAPHIC";
    case WT_VERTTEXT:
      return "WT_VERTTEXT";
    case WT_LEFTTEXT:
      return "WT_LEFTTEXT";
    case WT_RIGHTTEXT:
      return "WT_RIGHTTEXT";
    default:
      return "UNKNOW";
  }
}

// Frames come out sorted by place, but zones keep their index on the page, so the number after
// "Zone:" can be used with `OCRZone`.
std::string text_of(const CPage& page) {
  std::string text;
  // The format must take an unsigned number first and a string second, since the colour is passed
  // in both forms.
  const auto add_colour = [&text](const char* format, Colour colour) {
    append_text(text, format, shown(colour), color_to_text(shown(colour)).c_str());
  };
  const auto add_rect = [&text](const tagRECT& rect) {
    append_text(text, "Rect: %d,%d,%d,%d\n", rect.left, rect.top, rect.right, rect.bottom);
  };
  add_colour("Page Color: %u: %s\n", page.GetPageColor());
  std::vector<CELL_INFO> frames;
  for (int i = 0; i < page.FrameCount(); ++i) frames.push_back(page.Frame(i));
  // Sorts by top, then left: frames at top 50, left 10 and at top 20, left 300 and 40 come out as
  // 20/40, 20/300, 50/10. Frames with the same corner keep the page's order.
  std::ranges::stable_sort(frames, {},
                           [](const CELL_INFO& frame) { return std::pair(frame.rect.top, frame.rect.left); });
  for (const CELL_INFO& frame : frames) {
    text += "type:FRAME\n";
    add_rect(frame.rect);
    add_colour("Color: %u : %s\n", frame.colour);
  }
  append_text(text, "nZones:%d\n", page.OCRZoneCount());
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    append_text(text, "Zone:%d\n", i);
    add_colour("Color: %u: %s\n", page.OCRZone(i).colour);
    append_text(text, "type:%s\n", type_name(page.OCRZone(i).type));
    for (const tagRECT& rect : page.OCRZone(i).rects()) add_rect(rect);
  }
  return text;
}

// Takes the lowest byte of the colour first: 0x332211 becomes MW_COLOR(0x11, 0x22, 0x33). The
// outline keeps the pen that the caller has set.
void fill_rect(MANWIN& window, const tagRECT& rect, Colour colour) {
  colour = shown(colour);
  window.brush_color(
      MW_COLOR(static_cast<uint8_t>(colour), static_cast<uint8_t>(colour >> 8), static_cast<uint8_t>(colour >> 16)));
  window.rectangle(rect);
}

/// The page as its colours alone show it.
void show_colours(const CPage& page, const char* caption, bool only_text) {
  const CImage* image = page.GetImage(kOcrImage);
  if (!image) return;
  // The rectangle ends at the image size itself, so the window is one larger: 100 by 50 pixels
  // need a window of 101 by 51 to hold the right and bottom edges.
  const tagRECT whole{0, 0, image->x_size(), image->y_size()};
  const auto window =
      MANWIN::create_window(caption, {0, 0, static_cast<float>(whole.right + 1), static_cast<float>(whole.bottom + 1)});
  if (!window) return;
  window->pen_color(pen::black);
  // Page, frames and zones are filled in this order because later fills cover earlier ones.
  fill_rect(*window, whole, page.GetPageColor());
  window->pen_color(kFramePen);
  for (int i = 0; i < page.FrameCount(); ++i) fill_rect(*window, page.Frame(i).rect, page.Frame(i).colour);
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    // Frames are drawn even when only text is asked for; just the zones are filtered.
    if (only_text && zone.type != WT_FLOW) continue;
    window->pen_color(zone_pen(zone.type));
    for (const tagRECT& rect : zone.rects()) fill_rect(*window, rect, zone.colour);
  }
  window->update();
}

}  // namespace

void dump_zones_file(CPage* page) {
  if (!page) return;
  // A page without a file name is written to "zone.txt"; one from "scan/p1.tif" goes to "p1.txt".
  const std::string stem = std::filesystem::path(page->GetPathName()).stem().string();
  if (const auto file = debug_file((stem.empty() ? "zone" : stem) + ".txt")) write_text(*file, text_of(*page));
  show_colours(*page, "OCR view with zones", false);
  show_colours(*page, "Ohne grafika", true);
}

}  // namespace tevk
