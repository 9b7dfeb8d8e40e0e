#pragma once
#include <cstdint>
#include <vector>

#include "host/image/image.h"

namespace tevk {

/// The means of squares of pixels, row by row. Beyond its sides an image goes on as at them.
class SquareMeans {
 public:
  static constexpr int kSide = 8;

  /// The squares begin `before` pixels to the left of each pixel and above it.
  SquareMeans(int width, int height, int before, int first_row);
  /// The means of the next row. `row_at` gives the rows that it reaches, and the one above these.
  template <class RowAt>
  void next_row(RowAt row_at, uint8_t* to) {
    const auto row = [&](int y) -> const uint8_t* { return row_at(y < 0 ? 0 : y < height_ ? y : height_ - 1); };
    const int above = y_ - before_ - 1;
    if (y_++ == first_row_) {
      for (int i = 0; i < kSide; ++i) add_row(row(above + i));
    }
    move_on(row(above + kSide), row(above), to);
  }

 private:
  void add_row(const uint8_t* pixels);
  /// Takes the next row into the sums and the last one out of them, and tells their means.
  void move_on(const uint8_t* next, const uint8_t* last, uint8_t* to);

  int width_, height_, before_;
  int first_row_, y_;
  std::vector<uint16_t> sums_;  // of columns
  std::vector<uint16_t> room_;  // for sums of several
};

/// The mean light around each pixel of a grey image, row by row: what is near weighs more, and 8 pixels away nothing.
/// Much faster than a Gauss spread of 3.2 pixels, which is nearly the same.
class MeansAround {
 public:
  explicit MeansAround(const CImage& grey, int first_row = 0);
  /// Those of the next row, until another one is asked for.
  const uint8_t* next_row();

 private:
  uint8_t* row_of_first(int y) { return &first_rows_[y % (SquareMeans::kSide + 1) * grey_.x_size()]; }

  const CImage& grey_;
  int y_, first_done_;
  // Squares of an even side lie beside their pixel: the second time on the other side.
  SquareMeans first_, second_;
  std::vector<uint8_t> first_rows_, row_;  // the last ones of the first means, and one of the second
};

}  // namespace tevk
