/*
 * Keeps a matrix of floats in one vector, all zero at first, and gives access to it by rows.
 */
#pragma once
#include <span>
#include <vector>

namespace tevk {

struct Matrix {
  Matrix() = default;
  Matrix(int row_count, int column_count)
      : rows(row_count), columns(column_count), numbers(static_cast<std::size_t>(row_count) * column_count) {}

  // Needs 0 <= y < rows. The span points into `numbers` and ends with any change of their size.
  std::span<float> row(int y) { return std::span(numbers).subspan(static_cast<std::size_t>(y) * columns, columns); }
  std::span<const float> row(int y) const {
    return std::span(numbers).subspan(static_cast<std::size_t>(y) * columns, columns);
  }

  int rows = 0;
  int columns = 0;
  std::vector<float> numbers;  // row by row
};

Matrix transposed(const Matrix& matrix);

/// Every processor finds the same.
Matrix product(const Matrix& left, const Matrix& right);

}  // namespace tevk
