// A map of the page with a byte for each cell, which tells what kinds of regions have lines there.
#include "engine/regions/columns/region_map.h"

#include <algorithm>

#include "engine/blocking/blocking_page.h"
#include "engine/blocking/member_shapes.h"
#include "engine/model/regions/region.h"
#include "host/base/list_moves.h"
#include "host/image/debug_window.h"
#include "host/image/image.h"

namespace tevk {
namespace {

// The bits can stand together in a cell: one under both text and a graphic reads 0x09.
enum MapBit : uint8_t { text = 0x01, noise = 0x04, graphic = 0x08, ignored = 0x80 };

// A result of 0 means that the region leaves no trace on the map. Ignored regions show only while
// they carry the keep flag.
uint8_t map_bit(const POLY_REGN& region) {
  switch (region.region_type) {
    case TEXT_REGN:
    case TABLE_REGN:
      return MapBit::text;
    case GRAPHIC_REGN:
    case PICTURE_REGN:
      return MapBit::graphic;
    case NOISE_REGN:
      return MapBit::noise;
    case IGNORE_REGN:
      return region.test_flags(RegionFlag::keep) ? MapBit::ignored : 0;
    default:
      return 0;
  }
}

/// Calls `visit` with each cell that the box covers on the map, even in part.
template <class Visit>
void for_cells(const CellMap& map, const I2BOX& box, Visit visit) {
  // Without this test an empty box could still cover a cell, since the sides below are rounded
  // outwards.
  if (box.left >= box.right || box.top >= box.bottom) return;
  // The near sides round down and the far sides round up, so a cell counts if one pixel of it is
  // covered. The limits hold the walk inside the map; a box wholly beyond an edge gives an empty
  // range.
  const int left = std::max(box.left / kCellSize, 0), top = std::max(box.top / kCellSize, 0);
  const int right = std::min((box.right + kCellSize - 1) / kCellSize, map.width());
  const int bottom = std::min((box.bottom + kCellSize - 1) / kCellSize, map.height());
  for (int y = top; y < bottom; ++y) {
    for (uint8_t* cell = map.row(y) + left; cell < map.row(y) + right; ++cell) visit(*cell);
  }
}

/// The box grown to whole cells.
I2BOX cell_aligned(const I2BOX& box) {
  // With a cell size of 8, for example, a box from 13 to 21 would become one from 8 to 24.
  const auto low = [](int x) { return x / kCellSize * kCellSize; };
  const auto high = [](int x) { return clamp_coordinate((x + kCellSize - 1) / kCellSize * kCellSize); };
  return {low(box.left), low(box.top), high(box.right), high(box.bottom)};
}

// Rebuilds the cells under the box from both region lists, so it serves for the whole page as well
// as for a patch that has changed.
void paint_region_map(const CellMap& map, const I2BOX& box, const BlockingPage& page) {
  for_cells(map, box, [](uint8_t& cell) { cell = 0; });
  // Whole cells were cleared above, also where they stick out of the box. What stands in those
  // rims has to be painted again, so the area is as large as the cleared cells.
  const I2BOX area = cell_aligned(box);
  for (const ISLIST<POLY_REGN>* regions : {&page.text_regions, &page.other_regions}) {
    for (const POLY_REGN* region : *regions) {
      const uint8_t bit = map_bit(*region);
      if (bit == 0 || !region->box.overlaps(area)) continue;
      // The lines are painted and not the region's box, which leaves gaps between them free.
      for (const TEXT_LINE* line : region->text_lines) {
        const I2BOX part(std::max(line->box.left, area.left), std::max(line->box.top, area.top),
                         std::min(line->box.right, area.right), std::min(line->box.bottom, area.bottom));
        for_cells(map, part, [bit](uint8_t& cell) { cell |= bit; });
      }
    }
  }
}

// Nine letters are enough by themselves. With fewer, the blots must not outnumber the rest, and
// all that is no letter may be at most five times the letters: 2 blots, 3 letters and 4 others
// pass with 2 <= 7 and 6 <= 15. A single letter also needs some size, which is 900 square pixels
// at a resolution of 300. If all three counts are 0, the region passes as text.
bool is_real_text(const POLY_REGN& region, int resolution) {
  constexpr int kManyLetters = 9;
  MemberShapes shapes;
  for (const TEXT_LINE* line : region.text_lines) shapes += member_shapes(*line);
  const auto& [blots, letters, others] = shapes;
  const bool is_mostly_thin = blots <= others + letters && others + blots <= 5 * letters;
  const bool is_speck = letters == 1 && region.box.width() * region.box.height() < resolution * resolution / 100;
  return letters >= kManyLetters || (is_mostly_thin && !is_speck);
}

/// Whether graphics and noise cover more than half of the surroundings.
bool lies_in_graphic(const POLY_REGN& region, const CellMap& map, int resolution) {
  I2BOX around = region.box;
  around.outset(resolution / 10, resolution / 10);
  int cells = 0, covered = 0;
  // A cell with both bits adds 2 to the covered count. When the box lies off the map, no cell is
  // visited and the answer is false.
  for_cells(map, around, [&](uint8_t cell) {
    ++cells;
    covered += (cell & MapBit::graphic) != 0;
    covered += (cell & MapBit::noise) != 0;
  });
  return covered > cells / 2;
}

}  // namespace

MapBuffer build_region_map(const BlockingPage& page) {
  // Rounding up gives the strips at the right and bottom edges cells of their own, even if the
  // page ends within them.
  MapBuffer map((page.image.x_size() + kCellSize - 1) / kCellSize, (page.image.y_size() + kCellSize - 1) / kCellSize);
  paint_region_map(map.map(), {0, 0, page.image.x_size(), page.image.y_size()}, page);
  return map;
}

void show_region_map(const CellMap& map) {
  const int width = map.width(), height = map.height();
  const auto window = MANWIN::create_window("MAP", {0, 0, static_cast<float>(width), static_cast<float>(height)});
  if (!window) return;
  Palette palette{};
  for (int value = 0; value < 256; ++value) {
    uint8_t* colour = &palette[3 * value];
    if (value & MapBit::text) colour[0] = 255;
    // This comes after the text bit on purpose, as both use the same channel: a cell with both
    // shows 128.
    if (value & MapBit::ignored) colour[0] = 128;
    if (value & MapBit::graphic) colour[1] = 255;
    if (value & MapBit::noise) colour[2] = 255;
  }
  // With 8 bits for each pixel, the cell bytes serve directly as indices into the palette.
  CImage image(width, height, 8);
  std::ranges::copy(map.cells(), image.data().begin());
  image.SetPalette(palette);
  window->image(0, 0, PIXELS(&image));
  window->update();
}

void demote_text_in_graphics(BlockingPage& page, const CellMap& map) {
  const int resolution = page.image.x_resolution();
  const auto is_noise = [&](const POLY_REGN& region) {
    // Both sides must exceed the resolution, so a long but low line of text can still be taken for
    // noise.
    const bool is_large = region.box.width() > resolution && region.box.height() > resolution;
    return region.text_hint() != Hint::yes && !is_large && !is_real_text(region, resolution) &&
           lies_in_graphic(region, map, resolution);
  };
  take_matching(page.text_regions, is_noise, [&](POLY_REGN* region) {
    region->region_type = NOISE_REGN;
    region->set_flags(RegionFlag::keep, false);
    // The text bit can't just be cleared, because other regions may share these cells. The patch
    // is painted anew from the lists.
    paint_region_map(map, region->box, page);
  });
}

}  // namespace tevk
