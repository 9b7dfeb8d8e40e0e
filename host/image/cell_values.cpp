#include "host/image/cell_values.h"

#include <algorithm>

namespace tevk {
namespace {

constexpr auto greater = [](uint8_t a, uint8_t b) { return std::max(a, b); };
constexpr auto lesser = [](uint8_t a, uint8_t b) { return std::min(a, b); };

template <class Pick>
CellValues extreme_around(const CellValues& cells, int reach, Pick pick) {
  CellValues across = cells;
  for (int y = 0; y < cells.rows; ++y) {
    const uint8_t* from = cells.row(y);
    uint8_t* to = across.row(y);
    for (int shift = 1; shift <= reach; ++shift) {
      for (int x = shift; x < cells.columns; ++x) {
        to[x] = pick(to[x], from[x - shift]);
        to[x - shift] = pick(to[x - shift], from[x]);
      }
    }
  }
  CellValues result = across;
  for (int y = 0; y < cells.rows; ++y) {
    uint8_t* to = result.row(y);
    for (int other = std::max(y - reach, 0); other < std::min(y + reach + 1, cells.rows); ++other) {
      const uint8_t* from = across.row(other);
      for (int x = 0; x < cells.columns; ++x) to[x] = pick(to[x], from[x]);
    }
  }
  return result;
}

}  // namespace

CellValues greatest_around(const CellValues& cells, int reach) { return extreme_around(cells, reach, greater); }
CellValues least_around(const CellValues& cells, int reach) { return extreme_around(cells, reach, lesser); }
CellValues with_gaps_closed(const CellValues& cells, int reach, int reach_back) {
  return least_around(greatest_around(cells, reach), reach_back);
}

}  // namespace tevk
