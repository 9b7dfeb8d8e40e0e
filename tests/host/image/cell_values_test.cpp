/*
 * Compares the least and greatest value around each cell with a plain search over the square, on
 * random grids. The search is slow but simple enough to serve as the measure.
 */
#include "host/image/cell_values.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace tevk {
namespace {

TEST(CellValuesTest, ExtremesComeFromTheWholeSquareAroundACell) {
  std::mt19937 random(1);
  // The sizes include a single cell and a grid smaller than the reach, 5 x 3 with 4, where the
  // square is cut off on all sides. The fixed seed above makes failures repeatable.
  for (const auto& [columns, rows, reach] : {std::tuple{1, 1, 1}, {5, 3, 4}, {40, 7, 1}, {33, 21, 3}, {70, 30, 12}}) {
    CellValues cells(columns, rows);
    for (uint8_t& value : cells.values) value = static_cast<uint8_t>(random());
    const CellValues least = least_around(cells, reach), greatest = greatest_around(cells, reach);
    for (int y = 0; y < rows; ++y) {
      for (int x = 0; x < columns; ++x) {
        uint8_t low = 255, high = 0;
        for (int j = std::max(y - reach, 0); j < std::min(y + reach + 1, rows); ++j) {
          for (int i = std::max(x - reach, 0); i < std::min(x + reach + 1, columns); ++i) {
            low = std::min(low, cells.row(j)[i]);
            high = std::max(high, cells.row(j)[i]);
          }
        }
        // ASSERT stops at the first wrong cell and so avoids thousands of messages.
        ASSERT_EQ(least.row(y)[x], low) << x << " " << y << " of " << columns << " x " << rows << ", reach " << reach;
        ASSERT_EQ(greatest.row(y)[x], high) << x << " " << y << " of " << columns << " x " << rows;
      }
    }
  }
}

}  // namespace
}  // namespace tevk
