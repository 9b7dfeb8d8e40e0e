/*
 * Writes a page's layout as text: page colour, zones, frames, rule lines, and then the zones that
 * overlap. dump_page_layout() builds it by handing one string through the append functions, and
 * save_page_layout_dump() writes it to files that parameters name. Zones, frames and lines are
 * sorted by position first, so the order in which the page stores them decides only between equal
 * keys.
 */
#include "engine/debug/layout_dump.h"

#include <algorithm>
#include <filesystem>
#include <numeric>
#include <tuple>
#include <vector>

#include "engine/debug/dump_text.h"
#include "engine/debug/page_view.h"
#include "engine/params/debug.h"
#include "host/base/file_bytes.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// The numbers 0 to count - 1 in the order of their keys.
template <class Key>
std::vector<int> sorted_by(int count, Key key) {
  // Sorts indexes, not the things themselves: keys 30, 10, 20 give 1, 2, 0. The page's own order
  // stays as it is.
  std::vector<int> order(static_cast<std::size_t>(count));
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, {}, key);
  return order;
}

void append_colour(std::string& text, Colour colour) {
  // Writes plain colours alone; a colour with any of its top eight bits set is left out.
  if (colour >> 24 == 0) text += ", color:" + color_to_text(colour);
}

void append_rect(std::string& text, const tagRECT& rect) {
  append_text(text, "%d,%d,%d,%d", rect.left, rect.top, rect.right, rect.bottom);
}

const char* type_name(ZONETYPE type) {
  switch (type) {
    case WT_FLOW:
      return "Text";
    case WT_TABLE:
      return "Table";
    case WT_GRAPHIC:
      return "Graphic";
    case WT_VERTTEXT:
      return "VertText";
    case WT_LEFTTEXT:
      return "LeftText";
    case WT_RIGHTTEXT:
      return "RightText";
    default:
      return "other";
  }
}

void append_marks(std::string& text, const CZone& zone) {
  constexpr std::pair<ZoneFlag, const char*> marks[] = {{ZoneFlag::User, ", UserZone"},
                                                        {ZoneFlag::Protected, ", PreDoc"},
                                                        {ZoneFlag::WholeParagraph, ", WholePara"},
                                                        {ZoneFlag::Cell, ", CellZone"},
                                                        {ZoneFlag::Vertical, ", VerticalText"}};
  for (const auto& [flag, name] : marks) {
    if (zone.Zflags.has(flag)) text += name;
  }
}

/// Each rectangle is to stand on the next, and to share some of its width.
bool goes_on(const tagRECT& above, const tagRECT& rect) {
  // Below 0,0,100,50 the rectangle 80,50,200,90 goes on: its top is 50, and they share the width
  // from 80 to 100. With its left side at 100 they would only touch at a corner, and it wouldn't.
  return rect.top == above.bottom && above.left < rect.right && rect.left < above.right;
}

void append_rects(std::string& text, std::span<const tagRECT> rects) {
  if (rects.size() < 2) return;
  for (std::size_t i = 0; i < rects.size(); ++i) {
    append_text(text, "  rects[%d]: ", static_cast<int>(i));
    append_rect(text, rects[i]);
    if (i > 0 && !goes_on(rects[i - 1], rects[i])) text += "NOT PIZZABOX!!";
    text += '\n';
  }
}

void append_cells(std::string& text, const CZone& zone) {
  // Cells are stored relative to the zone's corner, but the dump gives page positions: in a zone
  // at 100,200 the cell 10,20,60,50 is written as 110,220,160,250.
  const tagRECT corner = zone.bounding_rect();
  for (const CELL_INFO& cell : zone.table->cells) {
    text += "cell: ";
    append_rect(text, {cell.rect.left + corner.left, cell.rect.top + corner.top, cell.rect.right + corner.left,
                       cell.rect.bottom + corner.top});
    if (cell.type == WT_LEFTTEXT) text += ", type: lefttext";
    if (cell.type == WT_RIGHTTEXT) text += ", type: righttext";
    if (cell.type == WT_VERTTEXT) text += ", type: verttext";
    for (int side : {kLeft, kTop, kRight, kBottom}) {
      append_text(text, ", %s, w:%d", side_style_name(cell.side_styles[side]), cell.side_widths[side]);
    }
    append_colour(text, cell.colour);
    text += '\n';
  }
}

void append_zones(std::string& text, const CPage& page) {
  const std::vector<int> order = sorted_by(page.OCRZoneCount(), [&page](int i) {
    const tagRECT rect = page.OCRZone(i).bounding_rect();
    return std::pair(rect.top, rect.left);
  });
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(order[i]);
    // The number i is the place in the sorted order, not the page's index.
    append_text(text, "%s(%d)", type_name(zone.type), i);
    append_marks(text, zone);
    text += "\trectBBox: ";
    append_rect(text, zone.bounding_rect());
    append_colour(text, zone.colour);
    text += '\n';
    append_rects(text, zone.rects());
    // append_cells() goes straight through the table pointer, so a table zone without one must
    // stop here.
    if (zone.type == WT_TABLE && zone.table) append_cells(text, zone);
  }
}

void append_frames(std::string& text, const CPage& page) {
  const std::vector<int> order = sorted_by(
      page.FrameCount(), [&page](int i) { return std::pair(page.Frame(i).rect.top, page.Frame(i).rect.left); });
  for (int i = 0; i < page.FrameCount(); ++i) {
    const CELL_INFO& frame = page.Frame(order[i]);
    append_text(text, "Frame(%d): ", i);
    append_rect(text, frame.rect);
    append_colour(text, frame.colour);
    for (int side : {kLeft, kTop, kRight, kBottom}) {
      append_text(text, ", %s, w:%d", side_style_name(frame.side_styles[side]), frame.side_widths[side]);
      if (frame.side_widths[side] != 0) text += ", c:" + color_to_text(frame.side_colours[side]);
    }
    text += '\n';
  }
}

void append_lines(std::string& text, const CPage& page) {
  const std::vector<int> order = sorted_by(page.LineCount(), [&page](int i) {
    const RLINE& line = page.Line(i);
    // The two lowest flag bits are the first key, so lines that agree in them stay together. After
    // that, horizontal lines are ordered from top to bottom, others from left to right.
    const int direction = line.flags.word() & 3;
    return line.is_horizontal() ? std::tuple(direction, line.y1, line.x1) : std::tuple(direction, line.x1, line.y1);
  });
  for (int i = 0; i < page.LineCount(); ++i) {
    const RLINE& line = page.Line(order[i]);
    append_text(text, "Line(%d): %d,%d - %d,%d, %s, w: %d", i, line.x1, line.y1, line.x2, line.y2,
                line_style_name(line.style), line.width);
    append_colour(text, line.colour);
    text += '\n';
  }
}

/// 0 for types that may overlap others.
int kind_of(ZONETYPE type) { return type == WT_FLOW || type == WT_TABLE ? 1 : type == WT_GRAPHIC ? 2 : 0; }

// Here a and b are the page's own indexes, whereas append_zones() prints sorted numbers.
void append_overlaps(std::string& text, const CPage& page, int a, int b) {
  const std::span<const tagRECT> first = page.OCRZone(a).rects(), second = page.OCRZone(b).rects();
  for (std::size_t i = 0; i < first.size(); ++i) {
    for (std::size_t k = 0; k < second.size(); ++k) {
      const tagRECT &r = first[i], &s = second[k];
      // Rectangles that only touch don't overlap: a right side at 100 and a left side at 100 are
      // passed over.
      if (r.left >= s.right || s.left >= r.right || r.top >= s.bottom || s.top >= r.bottom) continue;
      append_text(text, "Overlapping zone: %d (rect:%d (%d,%d,%d,%d)) and  zone: %d (rect:%d (%d, %d, %d, %d))\n", a,
                  static_cast<int>(i), r.left, r.top, r.right, r.bottom, b, static_cast<int>(k), s.left, s.top, s.right,
                  s.bottom);
    }
  }
}

void write_layout(const CPage& page, const std::filesystem::path& file) {
  // Page 0 starts the file anew and later pages are added to it, so page 0 has to be written
  // first, or it wipes out the others.
  const bool goes_on = page.GetPageNumber() > 0;
  const std::string text = dump_page_layout(page, std::to_string(page.GetPageNumber()) + ". page");
  write_text(file, text, goes_on ? std::ios::app : std::ios::trunc);
}

}  // namespace

std::string dump_page_layout(const CPage& page, const std::string& header) {
  std::string text = header + "\nPageColor:" + color_to_text(page.GetPageColor()) + '\n';
  append_zones(text, page);
  append_frames(text, page);
  append_lines(text, page);
  for (int a = 0; a < page.OCRZoneCount(); ++a) {
    for (int b = a + 1; b < page.OCRZoneCount(); ++b) {
      // Text and table zones are both of kind 1 and get compared with each other, too; graphics,
      // kind 2, only among themselves. Each pair comes up once, as b starts after a.
      const int kind = kind_of(page.OCRZone(a).type);
      if (kind != 0 && kind == kind_of(page.OCRZone(b).type)) append_overlaps(text, page, a, b);
    }
  }
  return text;
}

void save_page_layout_dump(CPage* page) {
  // Without the parameter page_saveall nothing is written, not even the file of
  // page_saveallruntest.
  if (!page || page_saveall.empty() || page->GetPathName().empty()) return;
  const std::filesystem::path image = page->GetPathName();
  // The image /scans/p1.tif gives p1.txp in the folder that page_saveall names.
  write_layout(*page, std::filesystem::path(page_saveall.text()) / image.filename().replace_extension("txp"));
  // This parameter names a file, not a folder, so pages of different images can land in the same
  // one.
  if (!page_saveallruntest.empty()) write_layout(*page, page_saveallruntest.text());
}

}  // namespace tevk
