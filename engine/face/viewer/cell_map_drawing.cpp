/*
 * Draws a region's cell maps over the page: a sign for each chosen bit of the class map and, if
 * asked for, the number in each cell of the score map. draw_cell_maps goes through the bits and
 * draw_bit draws one of them over the whole map, so a cell with several bits can get several
 * signs. for_cells serves both maps and leaves out cells that are 0.
 */
#include "engine/face/viewer/cell_map_drawing.h"

#include <algorithm>
#include <bit>

#include "engine/decomp/maps/region_maps.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

struct CellBit {
  std::string_view letter;
  int colour;
  std::string_view meaning;
};
/// From the lowest bit up.
constexpr CellBit kCellBits[] = {{"T", pen::gold, "text (T)"},
                                 {"M", pen::cyan, "doubtful (M)"},
                                 {"N", pen::red, "speck (N)"},
                                 {"G", pen::grey, "picture (G)"},
                                 {"S", pen::orange, "line (S)"},
                                 {"F", pen::cyan, "text area (F)"},
                                 {"B", pen::blue, "upright text, later dense areas (B)"},
                                 {"P", pen::magenta, "text that runs up or down, later bridged gaps (P)"}};

/// Text and its areas stand out where the highest bit is set as well.
int colour_of(uint8_t bit, uint8_t cell) {
  if (cell & cell::bridged && bit == cell::text) return pen::wine;
  if (cell & cell::bridged && bit == cell::text_area) return pen::olive;
  // The bit's number is its place in the table: 0x04 gives 2, the entry for N. Exactly one bit
  // must be set, as 0 would give 8, one past the last entry.
  return kCellBits[std::countr_zero(bit)].colour;
}

/// Calls `visit` with each cell that isn't 0, and its corner on the page.
template <class Visit>
void for_cells(const POLY_REGN& region, CellMap map, Visit visit) {
  for (int row = 0; row < map.height(); ++row) {
    for (int column = 0; column < map.width(); ++column) {
      if (const uint8_t cell = map.at(column, row))
        visit(cell, region.box.left + kCellSize * column, region.box.top + kCellSize * row);
    }
  }
}

void draw_bit(View& view, const POLY_REGN& region, CellMap map, uint8_t bit) {
  const int number = std::countr_zero(bit);
  const CellBit& shown = kCellBits[number];
  for_cells(region, map, [&](uint8_t cell, int left, int top) {
    // The bridged bit gets no sign of its own beside text or a text area, because colour_of shows
    // it there by another pen.
    if (!(cell & bit) || (bit == cell::bridged && cell & (cell::text | cell::text_area))) return;
    const int colour = colour_of(bit, cell);
    view.explain(colour, shown.meaning);
    // Letters of several bits stand in the cell's corners.
    const float x = static_cast<float>(left + 3 * (number & 1));
    // The number's lowest bit picks left or right, the next one bottom or top: number 2 is raised
    // by 1.5 * 2 = 3. Numbers that differ by 4, such as those of T and S, share a corner.
    const float y = static_cast<float>(top + kCellSize) - 1.5F * static_cast<float>(number & 2);
    if (view.is_close()) {
      view.label(x, y, colour, 4, shown.letter);
    } else {
      // From further away a dash of length 3 takes the letter's place.
      view.window.pen_color(colour);
      view.line(x, y - 2, x + 3, y - 2);
    }
  });
}

}  // namespace

void draw_cell_maps(View& view, const POLY_REGN& region) {
  const DISPLAY_OPTIONS& options = view.options;
  const auto is_on = [](uint8_t shown) { return shown != 0; };
  if (!region.cell_maps || (!options.map_scores && std::ranges::none_of(options.map_letters, is_on))) return;
  // The cast relies on cell_maps holding a TTBK_INFO.
  TTBK_INFO& maps = static_cast<TTBK_INFO&>(*region.cell_maps);
  for (std::size_t place = 0; place < kMapBits.size(); ++place) {
    // The options follow the order of kMapBits, which needn't be that of the bits in a cell.
    if (options.map_letters[place]) draw_bit(view, region, maps.class_map(), kMapBits[place]);
  }
  if (!options.map_scores) return;
  for_cells(region, maps.score_map(), [&view](uint8_t score, int left, int top) {
    view.label(static_cast<float>(left), static_cast<float>(top + kCellSize), pen::gold, 6, std::to_string(score));
  });
}

}  // namespace tevk
