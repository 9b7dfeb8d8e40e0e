/*
 * Copies the boxes and centres of a grid's slots into one array per number, in slot order, so that
 * eight neighbours can be loaded at once. The arrays run a full load past the slots, as a load may
 * start at the last one. Filing more groups renumbers the slots, and these copies no longer match
 * then.
 */
#include "engine/decomp/alignment/group_lanes.h"

namespace tevk {

CLUMP_LANES::CLUMP_LANES(const CLUMP_BUCKETS& grid)
    : grid_(grid), highest_in_cells_(grid.cell_count(Axis::horizontal) * grid.cell_count(Axis::vertical)) {
  const int count = grid.slot_count();
  for (std::vector<int16_t>& numbers : numbers_) numbers.resize(count + kLaneCount);
  for (int slot = 0; slot < count; ++slot) {
    const I2BOX& box = grid.filed(slot).box;
    const I2COORD centre = box.centre();
    widest_ = std::max(widest_, box.width());
    highest_ = std::max(highest_, box.height());
    numbers_[kLeft][slot] = box.left;
    numbers_[kTop][slot] = box.top;
    numbers_[kRight][slot] = box.right;
    numbers_[kBottom][slot] = box.bottom;
    numbers_[kX][slot] = centre.x;
    numbers_[kY][slot] = centre.y;
    int16_t& highest =
        highest_in_cells_[grid.row_of(centre.y) * grid.cell_count(Axis::horizontal) + grid.column_of(centre.x)];
    highest = std::max(highest, clamp_coordinate(box.height()));
  }
}

void CLUMP_LANES::take_bands() {
  for (int slot = 0; slot < grid_.slot_count(); ++slot) {
    numbers_[kBandHeight][slot] = clamp_coordinate(clump(slot).band_height());
  }
}

CellBlock CLUMP_LANES::cells_around(const I2BOX& box, const CellBlock& limits) const {
  // Groups are filed by centre, and one that touches the box may have its centre half its size
  // away: with the widest at 41 pixels, dx is 21.
  const int dx = widest_ / 2 + 1, dy = highest_ / 2 + 1;
  return {std::max(limits.left, grid_.column_of(box.left - dx)), std::max(limits.top, grid_.row_of(box.top - dy)),
          std::min(limits.right, grid_.column_of(box.right + dx)),
          std::min(limits.bottom, grid_.row_of(box.bottom + dy))};
}

}  // namespace tevk
