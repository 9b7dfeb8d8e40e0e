#include "host/image/morphology.h"

#include <algorithm>
#include <stdexcept>
#include <utility>
#include <vector>

#include "host/image/bit_rows.h"

namespace tevk {
namespace {

/// The words of a row, and the same grown to both sides.
struct RowWords {
  explicit RowWords(const CImage& image) : own(image.bytes_per_line() / 4 + 2), wide(own.size()) {}

  void read(const CImage& image, int y) {
    const int count = image.bytes_per_line() / 4;
    uint32_t* const words = &own[1];
    for (int i = 0; i < count; ++i) words[i] = y < image.y_size() ? row_word(image.row(y), i) : 0;
    for (int i = 0; i < count; ++i) {
      wide[i + 1] = words[i] | words[i] << 1 | words[i + 1] >> 31 | words[i] >> 1 | words[i - 1] << 31;
    }
  }

  std::vector<uint32_t> own, wide;  // between two empty ones
};

void dilate(CImage& image, bool over_corners) {
  if (image.bits_per_pixel() != 1) throw std::invalid_argument("only ink can grow or shrink");
  if (image.is_empty()) return;
  RowWords above(image), row(image), below(image);
  const auto beside = [over_corners](const RowWords& words) { return (over_corners ? words.wide : words.own).data(); };
  const int count = image.bytes_per_line() / 4;
  const uint32_t inside = ~0u << (31 - (image.x_size() - 1) % 32);
  row.read(image, 0);
  for (int y = 0; y < image.y_size(); ++y) {
    below.read(image, y + 1);
    uint8_t* const to = image.row(y);
    const uint32_t *const upper = beside(above), *const own = row.wide.data(), *const lower = beside(below);
    for (int i = 0; i < count; ++i) set_row_word(to, i, upper[i + 1] | own[i + 1] | lower[i + 1]);
    set_row_word(to, count - 1, row_word(to, count - 1) & inside);
    std::swap(above, row);
    std::swap(row, below);
  }
}

void erode(CImage& image, bool over_corners) {
  image.InvertRect();
  dilate(image, over_corners);
  image.InvertRect();
}

uint32_t both(uint32_t a, uint32_t b) { return a & b; }
uint32_t either(uint32_t a, uint32_t b) { return a | b; }

/// The pixels of a 1-bit image, to be joined in squares of so many a side. All around there is room for these.
class Squares {
 public:
  Squares(const CImage& ink, int side)
      : ink_(ink),
        side_(side),
        count_(ink.bytes_per_line() / 4),
        line_(count_ + 2),
        words_(std::size_t{1} * line_ * (ink.y_size() + 2 * side)) {
    for (int y = 0; y < ink.y_size(); ++y) {
      uint32_t* const to = &words_[row(y)];
      for (int i = 0; i < count_; ++i) to[i] = row_word(ink.row(y), i);
    }
  }

  /// Joins each pixel with those of the square that it is the upper left corner of.
  template <class Join>
  void join(Join join) {
    int joined = 1;
    for (; 2 * joined <= side_; joined *= 2) join_steps(joined, join);
    if (joined < side_) join_steps(side_ - joined, join);
  }

  /// The image, moved down and to the right by less than a square.
  CImage moved(int way) const {
    CImage result = CImage::unwritten(ink_.x_size(), ink_.y_size(), 1, ink_.x_resolution(), ink_.y_resolution());
    const uint32_t inside = ~0u << (31 - (ink_.x_size() - 1) % 32);
    for (int y = 0; y < ink_.y_size(); ++y) {
      const uint32_t* const from = &words_[row(y - way)];
      uint8_t* const to = result.row(y);
      for (int i = 0; i < count_; ++i) set_row_word(to, i, from[i] >> way | from[i - 1] << (32 - way));
      set_row_word(to, count_ - 1, row_word(to, count_ - 1) & inside);
    }
    return result;
  }

 private:
  std::size_t row(int y) const { return std::size_t{1} * line_ * (y + side_) + 1; }

  template <class Join>
  void join_steps(int steps, Join join) {
    const std::size_t size = words_.size(), way = std::size_t{1} * line_ * steps;
    uint32_t* const words = words_.data();
    for (std::size_t i = 0; i + 1 < size; ++i) {
      words[i] = join(words[i], words[i] << steps | words[i + 1] >> (32 - steps));
    }
    for (std::size_t i = 0; i + way < size; ++i) words[i] = join(words[i], words[i + way]);
  }

  const CImage& ink_;
  int side_;
  int count_;  // words of a row
  int line_;   // the same with an empty one on either side
  std::vector<uint32_t> words_;
};

/// The first join takes away what is narrower than a square, the second gives the rest its size back.
template <class First, class Second>
CImage joined_twice(const CImage& ink, int side, First first, Second second) {
  if (side < 2) return ink;
  Squares squares(ink, side);
  squares.join(first);
  squares.join(second);
  return squares.moved(side - 1);
}

}  // namespace

CImage without_narrow_ink(const CImage& ink, int side) { return joined_twice(ink, side, both, either); }
CImage without_narrow_paper(const CImage& ink, int side) { return joined_twice(ink, side, either, both); }

CImage middles_of_ink(const CImage& ink, int side) {
  Squares squares(ink, side);
  squares.join(both);
  return squares.moved(side / 2);
}

void ImgDilatation4(CImage& ink) { dilate(ink, false); }
void ImgDilatation8(CImage& ink) { dilate(ink, true); }
void ImgErosion4(CImage& ink) { erode(ink, false); }
void ImgErosion8(CImage& ink) { erode(ink, true); }

}  // namespace tevk
