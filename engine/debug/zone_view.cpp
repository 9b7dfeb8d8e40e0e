// Zones, frames and lines drawn over the page.
#include <string>

#include "engine/debug/dump_text.h"
#include "engine/debug/layout_dump.h"
#include "engine/debug/page_view.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"
#include "host/base/log.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kFramePen = pen::red;
constexpr int kLabelSize = 10;

// Without a brush, shapes are drawn as outlines and the page stays visible beneath them. The
// result is null when no window could be made, so callers check it before drawing.
std::unique_ptr<MANWIN> open_window(const PIXELS& image, const char* caption) {
  auto window = MANWIN::create_over(image, caption);
  if (!window) return window;
  window->text_size(kLabelSize);
  window->brush_color(pen::none);
  return window;
}

void draw_line(MANWIN& window, int x1, int y1, int x2, int y2) {
  window.move(static_cast<float>(x1), static_cast<float>(y1));
  window.draw(static_cast<float>(x2), static_cast<float>(y2));
}

void write_number(MANWIN& window, int x, int y, int number) {
  window.text(static_cast<float>(x), static_cast<float>(y), std::to_string(number));
}

/// Each side by its style.
void draw_cells(MANWIN& window, const CZone& table) {
  // Cells are stored relative to the corner of their table: a cell with left 30 in a table that
  // starts at 100 is drawn at 130. The table pointer isn't checked here, so callers must do that
  // first.
  const tagRECT corner = table.bounding_rect();
  for (const CELL_INFO& cell : table.table->cells) {
    const int left = corner.left + cell.rect.left, right = corner.left + cell.rect.right;
    const int top = corner.top + cell.rect.top, bottom = corner.top + cell.rect.bottom;
    // `side` indexes this array as well as `side_styles`, so the entries must stay in the order of
    // kLeft, kTop, kRight and kBottom.
    const tagRECT sides[] = {
        {left, top, left, bottom}, {left, top, right, top}, {right, top, right, bottom}, {left, bottom, right, bottom}};
    for (int side : {kLeft, kTop, kRight, kBottom}) {
      const SideStyle style = cell.side_styles[side];
      window.pen_color(style == SideStyle::None ? 6 : style == SideStyle::Single ? 8 : 17);
      draw_line(window, sides[side].left, sides[side].top, sides[side].right, sides[side].bottom);
    }
  }
}

void draw_zone(MANWIN& window, const CZone& zone, int index) {
  window.pen_color(zone_pen(zone.type));
  window.text_color(zone_pen(zone.type));
  std::vector<F4COORD> corners;
  for (I2COORD corner : zone.shape().GetNodeArray()) corners.push_back(corner);
  window.polygon(std::move(corners));
  write_number(window, zone.bounding_rect().left, zone.bounding_rect().top, index);
  // A zone can have the table type and still lack its table, hence both tests.
  if (zone.type == WT_TABLE && zone.table) draw_cells(window, zone);
}

// An undefined kind decides the pen before the style is looked at, so such a line gets 13 even if
// its style is known.
int line_pen(const RLINE& line) {
  if (line.kind == PageLineKind::Undefined) return 13;
  switch (line.style) {
    case PageLineStyle::None:
      return 19;
    case PageLineStyle::Simple:
      return 7;
    case PageLineStyle::Double:
      return 8;
    case PageLineStyle::Dashed:
      return 3;
    case PageLineStyle::Dotted:
      return 17;
    default:
      return 2;
  }
}

void draw_lines_and_frames(MANWIN& window, const CPage& page) {
  for (int i = 0; i < page.LineCount(); ++i) {
    const RLINE& line = page.Line(i);
    // Lines of other kinds are passed over but still counted, so the numbers shown are indexes
    // into the page's lines and may have gaps.
    if (line.kind != PageLineKind::Undefined && line.kind != PageLineKind::Rule) continue;
    window.pen_color(line_pen(line));
    draw_line(window, line.x1, line.y1, line.x2, line.y2);
    write_number(window, line.x1, line.y1, i);
  }
  // Set again here because each line drawn above has changed the pen.
  window.pen_color(kFramePen);
  for (int i = 0; i < page.FrameCount(); ++i) {
    window.rectangle(page.Frame(i).rect);
    write_number(window, page.Frame(i).rect.left, page.Frame(i).rect.top, i);
  }
}

// Regions without a settled type are told apart by their text hint: 3 while it is undecided, 4
// once it leans either way.
int region_pen(const POLY_REGN& region) {
  switch (region.region_type) {
    case TEXT_REGN:
      return 7;
    case TABLE_REGN:
      return 6;
    case GRAPHIC_REGN:
      return 5;
    case NOISE_REGN:
      return 2;
    default:
      return region.text_hint() == Hint::undecided ? 3 : 4;
  }
}

}  // namespace

// Zones are drawn first, so lines and frames lie on top of them. The log entry doesn't depend on
// the window: the layout is written even when none could be opened.
void show_zones(CPage* page, const PIXELS& image, const char* caption, ZoneViewOptions options) {
  if (!page) return;
  if (const auto window = open_window(image, caption)) {
    for (int i = 0; i < page->OCRZoneCount(); ++i) draw_zone(*window, page->OCRZone(i), i);
    if (options.with_lines) draw_lines_and_frames(*window, *page);
    window->update();
  }
  // Asked before the layout is built, so that the whole dump isn't put together for a log that is
  // off.
  if (log_is_on()) {
    log_text(LogModule::engine, 6, "show_zones", __LINE__, "%s", dump_page_layout(*page, caption).c_str());
  }
}

void show_user_zones(const PIXELS& image, const DLIST<POLY_BASE>& tree) {
  const auto window = open_window(image, "User zones");
  if (!window) return;
  for (const POLY_BASE* top : tree) {
    // The tree also holds nodes that aren't regions; `as_region` gives null for those and they are
    // passed over.
    for_subtree(*top, [&window](const POLY_BASE& node) {
      if (const POLY_REGN* region = as_region(&node)) draw_poly_vect(*region, window.get(), region_pen(*region));
    });
  }
  // Cells come from the page behind the image, not from the tree. An image without a page shows
  // the regions alone.
  if (const CPage* page = image.get_cpage()) {
    for (int i = 0; i < page->UserZoneCount(); ++i) {
      if (page->UserZone(i).table) draw_cells(*window, page->UserZone(i));
    }
  }
  window->update();
}

void show_image_with_zones(CPage* page) {
  // A missing page and a missing colour image both end in a null window, so the one test below
  // covers them and `page` can be used after it.
  CImage* image = page ? page->GetImage(kColourImage) : nullptr;
  const auto window = image ? open_window(PIXELS(image), "hImgView with zones") : nullptr;
  if (!window) return;
  window->pen_color(kFramePen);
  for (int i = 0; i < page->FrameCount(); ++i) window->rectangle(page->Frame(i).rect);
  for (int i = 0; i < page->OCRZoneCount(); ++i) {
    window->pen_color(zone_pen(page->OCRZone(i).type));
    // Draws the rectangles that make up the zone, where `draw_zone` draws its outline as one
    // polygon.
    for (const tagRECT& rect : page->OCRZone(i).rects()) window->rectangle(rect);
  }
  window->update();
}

}  // namespace tevk
