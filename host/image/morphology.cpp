#include "host/image/morphology.h"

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

}  // namespace

void ImgDilatation4(CImage& ink) { dilate(ink, false); }
void ImgDilatation8(CImage& ink) { dilate(ink, true); }
void ImgErosion4(CImage& ink) { erode(ink, false); }
void ImgErosion8(CImage& ink) { erode(ink, true); }

}  // namespace tevk
