#include "host/image/morphology.h"

#include <stdexcept>
#include <utility>
#include <vector>

#include "host/image/bit_rows.h"

namespace tevk {
namespace {

/// The words of a row between two empty ones.
using RowWords = std::vector<uint32_t>;

void read_row(const CImage& image, int y, RowWords& words) {
  for (std::size_t i = 1; i + 1 < words.size(); ++i) {
    words[i] = y < image.y_size() ? row_word(image.row(y), static_cast<int>(i) - 1) : 0;
  }
}

void dilate(CImage& image, bool over_corners) {
  if (image.bits_per_pixel() != 1) throw std::invalid_argument("only ink can grow or shrink");
  if (image.is_empty()) return;
  RowWords above(image.bytes_per_line() / 4 + 2), row(above.size()), below(above.size());
  const auto sideways = [](const RowWords& words, std::size_t i) {
    return words[i] | words[i] << 1 | words[i + 1] >> 31 | words[i] >> 1 | words[i - 1] << 31;
  };
  const uint32_t inside = ~0u << (31 - (image.x_size() - 1) % 32);
  read_row(image, 0, row);
  for (int y = 0; y < image.y_size(); ++y) {
    read_row(image, y + 1, below);
    for (std::size_t i = 1; i + 1 < row.size(); ++i) {
      uint32_t word = sideways(row, i);
      word |= over_corners ? sideways(above, i) | sideways(below, i) : above[i] | below[i];
      if (i + 2 == row.size()) word &= inside;
      set_row_word(image.row(y), static_cast<int>(i) - 1, word);
    }
    std::swap(above, row);
    std::swap(row, below);
  }
}

void erode(CImage& image, bool over_corners) {
  image.InvertRect();
  dilate(image, over_corners);
  image.InvertRect();
}

}  // namespace

void ImgDilatation4(CImage& ink) { dilate(ink, false); }
void ImgDilatation8(CImage& ink) { dilate(ink, true); }
void ImgErosion4(CImage& ink) { erode(ink, false); }
void ImgErosion8(CImage& ink) { erode(ink, true); }

}  // namespace tevk
