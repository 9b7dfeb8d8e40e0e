/*
 * Sorts the page into square cells whose bits tell graphics, text and lines, and turns the graphic
 * cells into regions. The functions share nothing but the map, which they change in place, so the
 * order of calls decides the result. Graphics are marked first, then rules and frames take cells
 * from them, and user zones may limit what is left. Marking text also opens bridges between
 * graphics; the bridged bit is only read and cleared here, so it has to be set before that.
 * Tracing comes last, as it follows both picture and bridged cells.
 */
#include "engine/pdf/parse/block_map.h"

#include <algorithm>
#include <cmath>

#include "engine/decomp/maps/gap_bridging.h"
#include "engine/decomp/maps/map_regions.h"
#include "engine/decomp/region_clip.h"
#include "engine/lines/page/tree_lines.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/outline_ink.h"
#include "engine/params/pdf.h"
#include "engine/pdf/parse/outline_regions.h"
#include "host/base/host_settings.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Calls `change` with each cell from the first one to the last one that a box reaches, both included.
void for_cells(const CellMap& map, const I2BOX& box, auto change) {
  // Right and bottom belong to the box, hence the 1 added to get an end. With cells of 8 pixels,
  // right = 16 gives end 3, so cell 2 is still reached. Parts beyond the map are cut off.
  const int end_x = std::min(box.right / kCellSize + 1, map.width());
  const int end_y = std::min(box.bottom / kCellSize + 1, map.height());
  for (int y = std::max(box.top / kCellSize, 0); y < end_y; ++y) {
    for (int x = std::max(box.left / kCellSize, 0); x < end_x; ++x) change(map.row(y)[x]);
  }
}
/// Those that lie in a rectangle at least in part.
void for_cells_in(const CellMap& map, const tagRECT& rect, auto change) {
  // A tagRECT ends before its right and bottom: with cells of 8 pixels, right = 16 must stop at
  // cell 1, not 2. Empty ones are left out first, since left = right = 10 would still reach cell
  // 1.
  if (!rect.is_empty()) for_cells(map, to_box({rect.left, rect.top, rect.right - 1, rect.bottom - 1}), change);
}

// The image has one bit for a pixel, so byte `cell_x` of a row holds eight pixels side by side.
// This works only while a cell is eight pixels wide. The lowest cells may hang over the image, so
// their rows end with it.
bool any_ink(const CImage& image, int cell_x, int cell_y) {
  const int end = std::min((cell_y + 1) * kCellSize, image.y_size());
  for (int y = cell_y * kCellSize; y < end; ++y) {
    if (image.row(y)[cell_x] != 0) return true;
  }
  return false;
}

/// What all outlines cover.
void mark_outlines(const CellMap& map, const DLIST<POLY_BASE>& tree, const PIXELS& image) {
  const CImage size(image.x_size(), image.y_size(), 1);
  const CImage ink = ink_of_chains(tree, size, [](const POLY_BASE&) { return true; });
  for (int y = 0; y < map.height(); ++y) {
    for (int x = 0; x < map.width(); ++x) {
      if (any_ink(ink, x, y)) map.row(y)[x] |= cell::picture;
    }
  }
}

/// The pictures that the file places on the page.
void mark_placements(const CellMap& map, const PdfPageInfo& pdf) {
  for (const PdfPlacement& picture : pdf.placements) {
    // The extremes are taken whatever order the corners come in, so a slanted picture counts with
    // its whole upright box.
    const auto [left, right] = std::ranges::minmax(picture.x);
    const auto [top, bottom] = std::ranges::minmax(picture.y);
    for_cells_in(map, {left, top, right, bottom}, [](uint8_t& cell) { cell |= cell::picture; });
  }
}

enum class Under { stays, goes };  // the graphics under a line

// Where graphics stay, a cell can hold both bits. clear_lines_next_to_graphics() then takes the
// line bit away again, as it looks at the cell itself, too.
void mark_line(const CellMap& map, const I2BOX& line, Under graphics) {
  map_set_bits_in_box(map, line, cell::line);
  if (graphics == Under::goes) map_clear_bits_in_box(map, line, cell::picture);
}

/// Whether a vertical line runs through text that is wider than a column beside it.
bool crosses_text(const CLUMP& line, const CPage& page) {
  constexpr int kBeside = 30;  // pixels of text on either side
  int text = 0, vertical_text = 0;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (!to_box(zone.bounding_rect()).touches(line.box)) continue;
    const bool is_vertical = zone.type == WT_VERTTEXT || zone.type == WT_LEFTTEXT || zone.type == WT_RIGHTTEXT;
    for (const tagRECT& rect : zone.rects()) {
      // Text has to reach more than 30 pixels past the line on both sides: for a line from x = 100
      // to 104, it must begin left of 70 and end right of 134.
      if (rect.left + kBeside >= line.box.left || rect.right - kBeside <= line.box.right) continue;
      (is_vertical ? vertical_text : text) += std::max(line.box.v_overlap(to_box(rect)), 0);
    }
  }
  return 3 * vertical_text <= 2 * line.box.height() && 3 * text > 2 * line.box.height();
}

/// What a stroke of that width along a flat or thin box covers.
I2BOX stroke(const I2BOX& along, int width) {
  // An odd width puts its extra pixel behind: width 3 along y = 100 gives 99 to 102. The length
  // stays as it is, and a box as wide as it is high counts as upright.
  const bool is_level = along.width() > along.height();
  const int before = width / 2, after = (width + 1) / 2;
  return {clamp_coordinate(along.left - (is_level ? 0 : before)), clamp_coordinate(along.top - (is_level ? before : 0)),
          clamp_coordinate(along.right + (is_level ? 0 : after)),
          clamp_coordinate(along.bottom + (is_level ? after : 0))};
}

void mark_rule(const CellMap& map, const CLUMP& rule, const CPage& page) {
  const auto point = [](F4COORD p) {
    return I2COORD(clamp_coordinate(static_cast<int>(p.x)), clamp_coordinate(static_cast<int>(p.y)));
  };
  // A thickness of 0.4 rounds to 0, yet the rule must still have a stroke.
  const int width = std::max(1, static_cast<int>(std::lround(rule.thickness)));
  const bool keeps_graphics = !is_horizontal(rule) && crosses_text(rule, page);
  mark_line(map, stroke({point(rule.end_a), point(rule.end_b)}, width), keeps_graphics ? Under::stays : Under::goes);
}

void mark_frame(const CellMap& map, const POLY_REGN& region) {
  const I2BOX& box = region.box;
  const int width = std::max(1, static_cast<int>(region.frame_width));
  // Sides without thickness let stroke() tell their direction; graphics inside the frame are left
  // alone.
  const I2BOX sides[] = {{box.left, box.top, box.right, box.top},
                         {box.left, box.bottom, box.right, box.bottom},
                         {box.left, box.top, box.left, box.bottom},
                         {box.right, box.top, box.right, box.bottom}};
  for (const I2BOX& side : sides) mark_line(map, stroke(side, width), Under::goes);
}

/// Lines beside graphics are part of them.
void clear_lines_next_to_graphics(const CellMap& map) {
  // Neighbours of cells at the edge lie outside the map, at -1 for instance, so at() has to answer
  // for those as well.
  const auto is_near_graphics = [&map](int x, int y) {
    for (int beside_y = y - 1; beside_y <= y + 1; ++beside_y) {
      for (int beside_x = x - 1; beside_x <= x + 1; ++beside_x) {
        if (map.at(beside_x, beside_y) & cell::picture) return true;
      }
    }
    return false;
  };
  // Clearing in place is fine: only line bits change, while the test reads picture bits.
  for (int y = 0; y < map.height(); ++y) {
    for (int x = 0; x < map.width(); ++x) {
      if ((map.at(x, y) & cell::line) && is_near_graphics(x, y)) map.clear(x, y, cell::line);
    }
  }
}

/// Text takes three cells on either side, unless other text is nearer.
void spread_row(std::span<uint8_t> cells) {
  constexpr int kSpread = 3;
  const int width = static_cast<int>(cells.size());
  // Returns the first cell that wasn't taken. Text on the left is served first: of four free cells
  // between two texts it takes three, and the text on the right gets the one that remains.
  const auto take = [&](int from, int step) {
    int x = from;
    for (; x >= 0 && x < width && std::abs(x - from) < kSpread; x += step) {
      if (cells[x] & (cell::text | cell::text_area)) break;
      cells[x] |= cell::text_area;
    }
    return x;
  };
  for (int x = 0; x + 1 < width; ++x) {
    const bool is_text = cells[x] & cell::text, is_text_next = cells[x + 1] & cell::text;
    if (!is_text && is_text_next) take(x, -1);
    if (is_text && !is_text_next) x = take(x + 1, 1) - 1;
  }
}

/// Graphics on both sides of text aren't bridged through it when there is room between them and the text.
void open_bridges(std::span<uint8_t> cells) {
  // Compares whole cells, so one that also holds a line or a picture ends the run.
  const auto is_bridged_text = [](uint8_t cell) {
    return cell == (cell::text | cell::bridged) || cell == (cell::text_area | cell::bridged);
  };
  const auto is_free = [](uint8_t cell) { return (cell & (cell::picture | cell::bridged)) == 0; };
  // `end` equals `first` when no run starts here; the maximum then still moves on by one cell.
  for (std::size_t first = 0, end = 0; first < cells.size(); first = std::max(end, first + 1)) {
    for (end = first; end < cells.size() && is_bridged_text(cells[end]);) ++end;
    const bool is_open =
        end > first && end < cells.size() && is_free(cells[end]) && (first == 0 || is_free(cells[first - 1]));
    for (std::size_t x = first; is_open && x < end; ++x) cells[x] &= static_cast<uint8_t>(~cell::bridged);
  }
}

Palette map_palette() {
  Palette palette{};
  // A cell's bits are its index in the palette, so every combination needs a colour: picture with
  // text_area gives full red and half green.
  for (int bits = 0; bits < 256; ++bits) {
    const auto shade = [bits](uint8_t full, uint8_t half) {
      return static_cast<uint8_t>(bits & full ? 255 : bits & half ? 128 : 0);
    };
    palette[3 * bits] = shade(cell::picture, cell::bridged);
    palette[3 * bits + 1] = shade(cell::text, cell::text_area);
    palette[3 * bits + 2] = shade(cell::line, 0);
  }
  return palette;
}

}  // namespace

void map_set_bits_in_box(const CellMap& map, const I2BOX& box, uint8_t bits) {
  for_cells(map, box, [bits](uint8_t& cell) { cell |= bits; });
}
void map_clear_bits_in_box(const CellMap& map, const I2BOX& box, uint8_t bits) {
  for_cells(map, box, [bits](uint8_t& cell) { cell &= static_cast<uint8_t>(~bits); });
}
void map_clear_graphics_in_zones(const CellMap& map, std::span<const tagRECT> zones) {
  for (const tagRECT& zone : zones) map_clear_bits_in_box(map, to_box(zone), cell::picture);
}

// The outlines of rules and frames are marked as pictures as well, so the lines must come after
// them to take those cells back. Lines beside graphics can be judged only when all of this is
// done. The image must belong to a page.
void mark_graphics(const CellMap& map, const DLIST<POLY_BASE>& tree, const PIXELS& image) {
  const CPage& page = *image.get_cpage();
  mark_outlines(map, tree, image);
  const bool by_placements = sts_PdfProcMode == 3 || sts_PdfProcMode == 4;
  if (by_placements && page.GetPdfInfo()) mark_placements(map, *page.GetPdfInfo());
  for (const POLY_REGN* region : regions_of(tree)) {
    for (const CLUMP* rule : region->rule_lines) mark_rule(map, *rule, page);
    if (region->region_type == BOX_REGN) mark_frame(map, *region);
  }
  clear_lines_next_to_graphics(map);
}

void clear_unwanted_graphics(const CellMap& map, const CPage& page) {
  // Without a search for graphics nothing is wanted until an automatic zone asks for it; with one,
  // everything is wanted until another zone forbids it.
  const bool are_searched = graphic_search(page.GetPageDescriptor()) != kNotSearched;
  std::vector<uint8_t> cells(map.cells().size(), are_searched);
  const CellMap wanted(cells.data(), map.width(), map.height());
  bool is_limited = !are_searched;
  const auto set_zones = [&](bool are_auto) {
    for (int i = 0; i < page.UserZoneCount(); ++i) {
      const CZone& zone = page.UserZone(i);
      if ((zone.type == WT_AUTO) != are_auto) continue;
      is_limited = is_limited || !are_auto;
      for (const tagRECT& rect : zone.rects()) for_cells_in(wanted, rect, [=](uint8_t& cell) { cell = are_auto; });
    }
  };
  // Automatic zones go first, so that where zones overlap the others have the last word.
  set_zones(true);
  set_zones(false);
  if (!is_limited) return;
  for (std::size_t i = 0; i < cells.size(); ++i) {
    if (!cells[i]) map.cells()[i] &= static_cast<uint8_t>(~cell::picture);
  }
}

void mark_text(const CellMap& map, const CPage& page) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    for (const tagRECT& rect : page.OCRZone(i).rects()) map_set_bits_in_box(map, to_box(rect), cell::text);
  }
  if (pparse_PDF_displaymaps) show_block_map(map);
  for (int y = 0; y < map.height(); ++y) {
    const std::span row(map.row(y), static_cast<std::size_t>(map.width()));
    // Spreading must come first. If cells 1 to 3 are bridged and only 2 is text, its neighbours
    // would keep the bridge closed; once they are text_area, the run is 1 to 3 and can open
    // between free cells 0 and 4.
    spread_row(row);
    open_bridges(row);
  }
  if (pparse_PDF_displaymaps) show_block_map(map);
}

void show_block_map(const CellMap& map) {
  const float width = static_cast<float>(map.width() + 1), height = static_cast<float>(map.height() + 1);
  const auto window = MANWIN::create_window("Maps (Red: graphics, green: text, blue: line", {0, 0, width, height});
  if (!window) return;
  CImage image(map.width(), map.height(), 8);
  std::ranges::copy(map.cells(), image.data().begin());
  image.SetPalette(map_palette());
  window->image(0, 0, PIXELS(&image));
  window->update();
}

DLIST<POLY_BASE> graphic_regions(const CellMap& map, I2COORD page_size) {
  OwnedNodes outlines;
  // Bridged cells are traced like pictures, so graphics joined by them become one region. Only the
  // children of the first node are used, not outlines nested deeper.
  trace_cells(map, cell::picture | cell::bridged, outlines);
  DLIST<POLY_BASE> regions;
  for (const POLY_BASE* outline : outlines.front()->children) {
    POLY_REGN* const region = new POLY_REGN;
    region->region_type = GRAPHIC_REGN;
    outline_to_region_polygon(*region, *as_chain(outline), kCellSize);
    regions.append_at_end(region);
  }
  // Whole cells may reach past the page: 100 pixels need 13 cells of 8, which cover 104.
  clip_outline_tree(regions, I2BOX(0, 0, page_size.x, page_size.y));
  return regions;
}

}  // namespace tevk
