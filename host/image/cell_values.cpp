/*
 * Finds the greatest or least value in the square around each cell by two passes over a padded
 * copy, one along the rows and one down the columns.
 */
#include "host/image/cell_values.h"

#include <algorithm>
#include <cstring>

#include "host/base/lanes.h"

namespace tevk {
namespace {

/// Turns each byte into the extreme one of `count` that lie a step apart, itself the first; the last ones have fewer.
template <ByteLanes (*pick)(ByteLanes, ByteLanes)>
void pick_ahead(std::vector<uint8_t>& bytes, std::size_t step, int count) {
  // Blocks run upwards and read only themselves and bytes further on, which this pass hasn't
  // changed yet, so the work can be done in place.
  const auto join = [&bytes, step](int steps) {
    const std::size_t way = steps * step, end = bytes.size() - kByteLaneCount;
    for (std::size_t i = 0; i + way <= end; i += kByteLaneCount) {
      const ByteLanes joined = pick(load_lanes(&bytes[i]), load_lanes(&bytes[i + way]));
      std::memcpy(&bytes[i], &joined, sizeof joined);
    }
  };
  int joined = 1;
  for (; 2 * joined <= count; joined *= 2) join(joined);
  // Here the joined windows may overlap, which does an extreme no harm: 5 values are reached by
  // steps of 1, 2 and 1.
  if (joined < count) join(count - joined);
}

/// Beyond the cells lies what is never picked.
template <ByteLanes (*pick)(ByteLanes, ByteLanes), uint8_t kBeyond>
CellValues extreme_around(const CellValues& cells, int reach) {
  const std::size_t pitch = cells.columns + 2 * reach;
  std::vector<uint8_t> padded(pitch * (cells.rows + 2 * reach) + 2 * kByteLaneCount, kBeyond);
  for (int y = 0; y < cells.rows; ++y) std::copy_n(cells.row(y), cells.columns, &padded[(y + reach) * pitch + reach]);
  pick_ahead<pick>(padded, 1, 2 * reach + 1);
  pick_ahead<pick>(padded, pitch, 2 * reach + 1);
  CellValues result(cells.columns, cells.rows);
  // After both passes the entry at (x, y) covers columns x to x + 2 reach and as many rows. As the
  // cells were copied in shifted by `reach`, that is the square centred on the cell.
  for (int y = 0; y < cells.rows; ++y) std::copy_n(&padded[y * pitch], cells.columns, result.row(y));
  return result;
}

}  // namespace

CellValues greatest_around(const CellValues& cells, int reach) { return extreme_around<most_of, 0>(cells, reach); }
CellValues least_around(const CellValues& cells, int reach) { return extreme_around<least_of, 255>(cells, reach); }
CellValues with_gaps_closed(const CellValues& cells, int reach, int reach_back) {
  return least_around(greatest_around(cells, reach), reach_back);
}

}  // namespace tevk
