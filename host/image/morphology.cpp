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

/// Joins each pixel of a 1-bit image with those that follow it to the right and below, within a square.
template <class Join>
void join_ahead(std::vector<uint32_t>& words, int line, int side, Join join) {
  const auto join_steps = [&](int steps) {
    for (std::size_t i = 0; i + 1 < words.size(); ++i) {
      words[i] = join(words[i], words[i] << steps | words[i + 1] >> (32 - steps));
    }
    const std::size_t way = std::size_t{1} * line * steps;
    for (std::size_t i = 0; i + way < words.size(); ++i) words[i] = join(words[i], words[i + way]);
  };
  int joined = 1;
  for (; 2 * joined <= side; joined *= 2) join_steps(joined);
  if (joined < side) join_steps(side - joined);
}

/// Ink, or paper, that no square of so many pixels a side fits into becomes the other one.
CImage without_narrow(const CImage& ink, int side, bool is_paper) {
  const int count = ink.bytes_per_line() / 4, line = count + 2, rows = ink.y_size() + 2 * side;
  std::vector<uint32_t> words(std::size_t{1} * line * rows);
  const auto row = [&](int y) { return &words[std::size_t{1} * line * (y + side) + 1]; };
  for (int y = 0; y < ink.y_size(); ++y) {
    for (int i = 0; i < count; ++i) row(y)[i] = row_word(ink.row(y), i);
  }
  const auto both = [](uint32_t a, uint32_t b) { return a & b; };
  const auto either = [](uint32_t a, uint32_t b) { return a | b; };
  // The second time the other way round, from the last pixel to the first.
  const auto turn = [&] {
    std::ranges::reverse(words);
    for (uint32_t& word : words) {
      word = __builtin_bswap32(word);
      word = (word >> 4 & 0x0F0F0F0F) | (word & 0x0F0F0F0F) << 4;
      word = (word >> 2 & 0x33333333) | (word & 0x33333333) << 2;
      word = (word >> 1 & 0x55555555) | (word & 0x55555555) << 1;
    }
  };
  is_paper ? join_ahead(words, line, side, either) : join_ahead(words, line, side, both);
  turn();
  is_paper ? join_ahead(words, line, side, both) : join_ahead(words, line, side, either);
  turn();
  CImage result(ink.x_size(), ink.y_size(), 1, ink.x_resolution(), ink.y_resolution());
  const uint32_t inside = ~0u << (31 - (ink.x_size() - 1) % 32);
  for (int y = 0; y < ink.y_size(); ++y) {
    for (int i = 0; i < count; ++i) set_row_word(result.row(y), i, i + 1 < count ? row(y)[i] : row(y)[i] & inside);
  }
  return result;
}

}  // namespace

CImage without_narrow_ink(const CImage& ink, int side) { return without_narrow(ink, side, false); }
CImage without_narrow_paper(const CImage& ink, int side) { return without_narrow(ink, side, true); }
void ImgDilatation4(CImage& ink) { dilate(ink, false); }
void ImgDilatation8(CImage& ink) { dilate(ink, true); }
void ImgErosion4(CImage& ink) { erode(ink, false); }
void ImgErosion8(CImage& ink) { erode(ink, true); }

}  // namespace tevk
