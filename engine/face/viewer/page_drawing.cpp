/*
 * Composes the viewer's picture of a page from back to front: the faded image, the focus box, the
 * engine's regions and edges, the zones with their table cells and frames, the rule lines and the
 * letters. One View carries the options, the window and the page through the drawing functions,
 * which set their own pen and brush as they need them. They also explain their colours to it, so
 * the legend has to come after them, and the window is updated last.
 */
#include "engine/face/viewer/page_drawing.h"

#include <algorithm>

#include "engine/debug/channel.h"
#include "engine/debug/dump_text.h"
#include "engine/face/engine_context.h"
#include "engine/face/viewer/group_drawing.h"
#include "engine/face/viewer/letter_drawing.h"
#include "engine/face/viewer/region_drawing.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// How much of the ink is left below the drawings, so that these stand out.
constexpr float kInkShare = 0.3F;

/// The image that the options ask for; null for none.
const CImage* chosen_image(const CPage& page, int choice) {
  constexpr int kAnyImage = 255;
  // Choices count backwards from the last image: with n images, choice 1 is index n - 1 and choice
  // n is index 0.
  if (choice >= 1 && choice <= kPageImageCount) return page.GetImage(kPageImageCount - choice);
  if (choice != kAnyImage) return nullptr;
  // Any image means the one with the highest index that the page has.
  for (int index = kPageImageCount - 1; index >= 0; --index) {
    if (const CImage* image = page.GetImage(index)) return image;
  }
  return nullptr;
}

void draw_focus(View& view) {
  // A focus box whose left edge is still that of a fresh box counts as unset.
  if (debug_focus_box.left == I2BOX().left) return;
  view.window.brush_color(pen::none);
  view.window.pen_color(pen::red);
  view.box(debug_focus_box);
}

/// The edges of rule lines that weren't made use of; the four lists by their directions.
void draw_edges(View& view, const SegmentLines& edges) {
  const DISPLAY_OPTIONS& options = view.options;
  if (!options.edges && !options.edge_segments && !options.other_edges && !options.other_edge_segments) return;
  constexpr std::array<int, 4> kColours = {pen::gold, pen::wine, pen::red, pen::blue};
  constexpr std::array<std::string_view, 4> kSides = {"edge running right", "edge running up", "edge running left",
                                                      "edge running down"};
  // The direction is also the index into the colours and their names, so the lists must stay four
  // and in this order.
  for (std::size_t direction = 0; direction < edges.size(); ++direction) {
    view.window.pen_color(kColours[direction]);
    // A direction without lines is left out of the explanations.
    if (!edges[direction].empty()) view.explain(kColours[direction], kSides[direction]);
    for (const SEGMENT_LINE* line : edges[direction]) {
      // Candidates and other lines have switches of their own, and so have the whole line and the
      // segments that it was built from.
      const bool shows_line = line->candidate ? options.edges : options.other_edges;
      const bool shows_segments = line->candidate ? options.edge_segments : options.other_edge_segments;
      if (shows_line) view.line(line->start_f.x, line->start_f.y, line->end_f.x, line->end_f.y);
      for (const LINE_SEGMENT* segment : line->segments) {
        if (shows_segments) view.line(segment->start.x, segment->start.y, segment->end.x, segment->end.y);
      }
    }
  }
}

void draw_known_letters(View& view, std::span<const XY_RECORD> letters) {
  view.window.pen_color(pen::red);
  for (const XY_RECORD& letter : letters) {
    // Records with code 0 get no box.
    if (letter.code != 0) view.box(letter.box());
  }
}

// The tree and the margins are treated alike. For each, the regions of the whole list are drawn
// before the outlines, so that no later region of that list covers them.
void draw_context(View& view, const PPARSE_CONTEXT& context, const POLY_BASE* selected) {
  for (const DLIST<POLY_BASE>* nodes : {&context.tree, &context.margins}) {
    for (const POLY_BASE* node : *nodes) draw_region(view, *node, selected);
    if (!view.options.outline_boxes && !view.options.outlines) continue;
    for (const POLY_BASE* node : *nodes) draw_outline_boxes(view, *node, selected, 2);
  }
  if (view.options.known_letters) draw_known_letters(view, context.known_boxes);
  draw_edges(view, context.unused_lines);
}

void draw_table_cells(View& view, const CZone& zone) {
  if (!zone.table) return;
  // Cells are placed relative to the corner of the zone's bounding box: a zone at left 100 with a
  // cell at left 20 draws that cell at 120.
  const tagRECT corner = zone.bounding_rect();
  int number = 0;
  for (const CELL_INFO& cell : zone.table->cells) {
    const float left = static_cast<float>(corner.left + cell.rect.left),
                top = static_cast<float>(corner.top + cell.rect.top);
    const float right = static_cast<float>(corner.left + cell.rect.right);
    const float bottom = static_cast<float>(corner.top + cell.rect.bottom);
    const auto side = [&](Side which, float x0, float y0, float x1, float y1) {
      const SideStyle style = cell.side_styles[which];
      // Gold is a side without a line, magenta a single line, wine any other style. The
      // explanation below is chosen by this colour, so the three must stay different.
      const int colour = style == SideStyle::None ? pen::gold : style == SideStyle::Single ? pen::magenta : pen::wine;
      view.explain(colour, colour == pen::gold      ? "cell side without a line"
                           : colour == pen::magenta ? "with one"
                                                    : "with another line");
      view.window.pen_color(colour);
      view.line(x0, y0, x1, y1);
    };
    // Each cell draws its four sides, so where two cells meet, the later one's colour is on top.
    side(kTop, left, top, right, top);
    side(kRight, right, top, right, bottom);
    side(kBottom, left, bottom, right, bottom);
    side(kLeft, left, top, left, bottom);
    // Dividing by the scale keeps the number 24 window pixels below the cell's top at any zoom: at
    // scale 2 that is 12 page units. Numbers follow the order of the cells, from 0.
    view.label(left + 4, top + 24 / view.window.scale(), pen::blue, 6, std::to_string(number++));
  }
}

const char* type_label(ZONETYPE type) {
  switch (type) {
    case WT_FLOW:
      return "Flow";
    case WT_TABLE:
      return "Table";
    case WT_GRAPHIC:
      return "Graphic";
    case WT_AUTO:
      return "Auto";
    case WT_IGNORE:
      return "Ignore";
    case WT_VERTTEXT:
      return "Vertical";
    default:
      return "Unknown";
  }
}

std::string zone_label(const CZone& zone, int index) {
  std::string label = "zone " + std::to_string(index) + ", " + type_label(zone.type);
  for (const int number : zone.languages) {
    // Negative numbers and languages without information add nothing to the label.
    const LanguageInfo* language = number < 0 ? nullptr : ChrGetLanguageInfo(number);
    if (language) label.append(" ").append(language->name);
  }
  return label;
}

// The label hangs on the bounding box, but the outline follows the zone's real shape, which may
// have more than four corners. Frames come after the zones and lie over them.
void draw_zones(View& view, const CPage& page) {
  constexpr int kTextSize = 8;
  const float pixel = 1 / view.window.scale();
  view.window.brush_color(pen::none);
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    const int colour = zone_pen(zone.type);
    const tagRECT rect = zone.bounding_rect();
    // The label stands two window pixels above the zone, but at least 20 from the top of the page.
    // At scale 0.5 a pixel is 2 units: a top of 100 gives 96, a top of 10 gives 40 instead of 6.
    const float above = std::max(static_cast<float>(rect.top) - 2 * pixel, 20 * pixel);
    view.label(static_cast<float>(rect.left), above, colour, kTextSize, zone_label(zone, i));
    std::vector<F4COORD> corners;
    // The corners are gathered anew for each zone, as the polygon takes the vector over.
    for (const I2COORD corner : zone.shape().GetNodeArray()) corners.push_back(corner);
    view.window.pen_color(colour);
    view.window.polygon(std::move(corners));
    draw_table_cells(view, zone);
  }
  // Labels, outlines and cells have changed the pen by now, so it is set again for the frames.
  view.window.pen_color(pen::wine);
  if (page.FrameCount() > 0) view.explain(pen::wine, "frame");
  for (int i = 0; i < page.FrameCount(); ++i) view.window.rectangle(page.Frame(i).rect);
}

void draw_page_lines(View& view, const CPage& page) {
  // Leaving here also keeps the colour out of the explanations when there is nothing to explain.
  if (page.Lines().empty()) return;
  view.explain(pen::blue, "rule line of the page");
  view.window.pen_color(pen::blue);
  for (const RLINE& line : page.Lines()) {
    view.line(static_cast<float>(line.x1), static_cast<float>(line.y1), static_cast<float>(line.x2),
              static_cast<float>(line.y2));
  }
}

}  // namespace

void draw_page_view(const DISPLAY_OPTIONS& options, MANWIN& window, const CPage& page, const POLY_BASE* selected,
                    MANWIN* description) {
  View view{options, window, description, &page};
  window.clear();
  if (const CImage* image = chosen_image(page, options.image_choice)) {
    // The height is taken even when the image itself is switched off, as the drawings over it
    // still belong to its coordinates. Without an image the view keeps its initial height and the
    // rest is drawn all the same.
    view.height = image->y_size();
    if (options.page_image) {
      window.fade(kInkShare);
      window.image(0, 0, PIXELS(const_cast<CImage*>(image)));
    }
  }
  draw_focus(view);
  // A page that holds no engine context goes on with its zones, lines and letters.
  if (const PPARSE_CONTEXT* context = page.GetEngineContext()) draw_context(view, *context, selected);
  if (options.zones) draw_zones(view, page);
  if (options.page_lines) draw_page_lines(view, page);
  draw_page_letters(view, page);
  draw_legend(view);
  window.update();
}

}  // namespace tevk
