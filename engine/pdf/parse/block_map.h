#pragma once
// A page in cells of 8 x 8 pixels: where the file draws graphics, rule lines and text.
#include <span>
#include <vector>

#include "engine/decomp/cell_map.h"
#include "engine/model/regions/region.h"

namespace tevk {

class CPage;
class PIXELS;

/// The bits of its cells are those of other cell maps. `cell::text_area` is what text spreads to.
class BlockMap {
 public:
  explicit BlockMap(I2COORD page_size)
      : width_((page_size.x + kCellSize - 1) / kCellSize),
        cells_(static_cast<std::size_t>(width_) * ((page_size.y + kCellSize - 1) / kCellSize)) {}

  CellMap map() { return {cells_.data(), width_, width_ == 0 ? 0 : static_cast<int>(cells_.size()) / width_}; }

 private:
  int width_;
  std::vector<uint8_t> cells_;
};

/// Change all cells that a box reaches.
void map_set_bits_in_box(const CellMap& map, const I2BOX& box, uint8_t bits);
void map_clear_bits_in_box(const CellMap& map, const I2BOX& box, uint8_t bits);
void map_clear_graphics_in_zones(const CellMap& map, std::span<const tagRECT> zones);

/// Graphics are what the outlines of the page cover, beside its rule lines.
void mark_graphics(const CellMap& map, const DLIST<POLY_BASE>& tree, const PIXELS& image);
/// Takes graphics away where the user doesn't want any.
void clear_unwanted_graphics(const CellMap& map, const CPage& page);
/// Marks the page's zones as text, and lets it spread to the sides.
void mark_text(const CellMap& map, const CPage& page);
void show_block_map(const CellMap& map);

/// A region for each area of graphics.
DLIST<POLY_BASE> graphic_regions(const CellMap& map, I2COORD page_size);

}  // namespace tevk
