/*
 * Turns and multiplies matrices. A product is made in tiles of 16 columns and 4 rows, with the
 * columns copied side by side first so that one pass over them serves four rows.
 */
#include "tools/models/numbers/matrix.h"

#include <algorithm>

#include "tools/models/numbers/products.h"

namespace tevk {

Matrix transposed(const Matrix& matrix) {
  Matrix turned(matrix.columns, matrix.rows);
  for (int y = 0; y < matrix.rows; ++y)
    for (int x = 0; x < matrix.columns; ++x) turned.row(x)[y] = matrix.row(y)[x];
  return turned;
}

// `left` must have as many columns as `right` has rows; this isn't checked.
Matrix product(const Matrix& left, const Matrix& right) {
  Matrix result(left.rows, right.columns);
  std::vector<TileRow> tile(right.rows);
  for (int x = 0; x < right.columns; x += kTileColumns) {
    const int width = std::min(kTileColumns, right.columns - x);
    for (int y = 0; y < right.rows; ++y) std::copy_n(right.row(y).begin() + x, width, tile[y].begin());
    for (int y = 0; y < left.rows; y += kTileRows) {
      std::array<const float*, kTileRows> vectors;
      // Past the end the last row fills the tile: of 10 rows the last tile takes 8, 9, 9, 9, and
      // only two results are copied.
      for (int i = 0; i < kTileRows; ++i) vectors[i] = left.row(std::min(y + i, left.rows - 1)).data();
      const ProductTile products = multiply_tile(vectors, tile);
      for (int i = 0; i < std::min(kTileRows, left.rows - y); ++i)
        std::copy_n(products[i].begin(), width, result.row(y + i).begin() + x);
    }
  }
  return result;
}

}  // namespace tevk
