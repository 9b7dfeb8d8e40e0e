/*
 * Bridges short empty stretches between marked cells, along the rows and then the columns, and
 * adds the speck bit to bridged cells where a hint image isn't zero. The second step reads the
 * bits the first one sets, so it has to come after it.
 */
#include "engine/decomp/maps/gap_bridging.h"

#include "host/image/image.h"

namespace tevk {
namespace {

constexpr int kLongestBridge = 20;  // cells from one pillar to the next: shorter ones are built

// Bridged cells are pillars too, so bridges built along rows can carry others along columns.
constexpr uint8_t kPillar = cell::doubtful | cell::speck | cell::picture | cell::bridged;
constexpr uint8_t kNoBridge = cell::text | cell::line | cell::text_area;
constexpr uint8_t kNoGap = kPillar | kNoBridge;

/// A row or column of a map.
struct CellLine {
  uint8_t* first;
  int count;
  std::ptrdiff_t stride;

  uint8_t& operator[](int i) const { return first[i * stride]; }
};

void bridge_line(const CellLine& cells) {
  for (int i = 0; i < cells.count - 2;) {
    if ((cells[i] & kPillar) == 0 || (cells[i + 1] & kNoGap) != 0) {
      ++i;
      continue;
    }
    int end = i + 2;
    // Pillars at 0 and 19 can be joined, those at 0 and 20 no longer.
    const int limit = std::min(i + kLongestBridge, cells.count);
    while (end < limit && (cells[end] & kNoGap) == 0) ++end;
    if (end < limit && (cells[end] & kNoBridge) == 0) {
      for (int gap = i + 1; gap < end; ++gap) cells[gap] |= cell::bridged;
    }
    // No cell in between was a pillar, and the end itself may start the next bridge.
    i = end;
  }
}

}  // namespace

void bridge_map_gaps(const CellMap& map) {
  for (int row = 0; row < map.height(); ++row) bridge_line({map.row(row), map.width(), 1});
  // Stepping by the width relies on rows that lie one behind another without padding.
  for (int column = 0; column < map.width(); ++column) bridge_line({map.row(0) + column, map.height(), map.width()});
}

void mark_bridged_ink_cells(const RegionMaps& maps, const PIXELS& hints, int scale) {
  if (scale <= 0) return;
  const CellMap& map = maps.classes;
  for (int row = 0; row < map.height(); ++row) {
    // The cell's top edge in pixels of the hint image: 82 at a scale of 4 falls in row 20.
    const int y = (maps.origin.y + kCellSize * row) / scale;
    if (y < 0 || y >= hints.y_size()) continue;
    for (int column = 0; column < map.width(); ++column) {
      const int x = (maps.origin.x + kCellSize * column) / scale;
      if (x < 0 || x >= hints.x_size()) continue;
      uint8_t& code = map.row(row)[column];
      if ((code & cell::bridged) && *hints.image_data(x, y) != 0) code |= cell::speck;
    }
  }
}

}  // namespace tevk
