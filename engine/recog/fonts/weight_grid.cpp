/*
 * Divides a page into square cells of 150 pixels and keeps in each a running mean of the ink
 * offset that words report. `at` finds the cell of a place and first fills a thin one from the
 * rings of cells around it. `update_weight_grid` then measures a word against the offset in the
 * cell it is given and folds the vote into that cell.
 */
#include "engine/recog/fonts/weight_grid.h"

#include <algorithm>

#include "engine/model/regions/region.h"
#include "engine/recog/fonts/ink_match.h"

namespace tevk {
namespace {

constexpr int kCellSize = 150;  // pixels
constexpr uint32_t kFewestWords = 3;

/// Cells taken together.
struct Pool {
  double sum = 0;
  uint32_t count = 0;

  void add(const WEIGHT_GRID::Cell& cell) {
    sum += static_cast<double>(cell.offset) * cell.count;
    count += cell.count;
  }
  float mean() const { return count > 0 ? static_cast<float>(sum / count) : 0; }
};

}  // namespace

WEIGHT_GRID::WEIGHT_GRID(const ISLIST<POLY_REGN>& regions) {
  I2COORD corner{0, 0};
  for (const POLY_REGN* region : regions) {
    corner.x = std::max(corner.x, region->box.right);
    corner.y = std::max(corner.y, region->box.bottom);
  }
  // One more than the quotient, so the corner itself has a cell: at x = 300 it falls into column
  // 2, which needs three columns.
  columns_ = corner.x / kCellSize + 1;
  rows_ = corner.y / kCellSize + 1;
  cells_.resize(static_cast<std::size_t>(columns_) * rows_);
}

WEIGHT_GRID::Cell& WEIGHT_GRID::at(I2COORD place) {
  const int column = std::clamp(place.x / kCellSize, 0, columns_ - 1);
  const int row = std::clamp(place.y / kCellSize, 0, rows_ - 1);
  Cell& own = cell(column, row);
  if (own.count >= kFewestWords) return own;

  Pool pool;
  pool.add(own);
  const int furthest = std::max({column, columns_ - 1 - column, row, rows_ - 1 - row});
  for (int radius = 1; radius <= furthest && pool.count < kFewestWords; ++radius) {
    for (int y = std::max(row - radius, 0); y <= std::min(row + radius, rows_ - 1); ++y) {
      const bool is_side = y == row - radius || y == row + radius;
      // The top and bottom rows of a ring are walked whole, the others only at their two ends, so
      // no cell is pooled twice. At radius 2 the steps are 1 and 4.
      for (int x = column - radius; x <= column + radius; x += is_side ? 1 : 2 * radius) {
        if (x >= 0 && x < columns_) pool.add(cell(x, y));
      }
    }
  }
  own.offset = pool.mean();
  // The borrowed offset counts as one word. With a count of 0 the next vote would replace it
  // instead of being averaged with it.
  if (pool.count >= kFewestWords && own.count == 0) own.count = 1;
  return own;
}

void update_weight_grid(WEIGHT_GRID::Cell& cell, const FONT_WORD& word, const FONT_RECORD& font) {
  const InkVotes votes = word_class_weight_votes(word, font, cell.offset);
  if (votes.agree <= 0) return;
  const auto count = static_cast<float>(cell.count);
  // Running mean: three words at 0.2 and a vote of 0.6 give (3 * 0.2 + 0.6) / 4 = 0.3.
  cell.offset = (count * cell.offset + votes.weight_offset) / (count + 1);
  ++cell.count;
}

}  // namespace tevk
