/*
 * Keeps a glyph as three planes of bits, its ink, a smeared and a thinned form, and compares
 * glyphs by counting pixels of one plane that another doesn't cover. The constructor builds the
 * planes with equal row lengths, so that whole words can be held against each other. matches puts
 * the cheap tests of size and amount of ink before the comparison of shapes.
 */
#include "engine/csel/templates/page_template.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <span>
#include <string>

#include "host/image/bit_rows.h"

namespace tevk {
namespace {

/// Combines each pixel of a row with its neighbours to both sides; paper lies beyond the ends.
template <class Combine>
void combine_with_neighbours(const uint32_t* row, int words, uint32_t* result, Combine combine) {
  // The leftmost pixel is the highest bit, so the neighbour across a word's edge is the lowest bit
  // of the word before or the highest of the word after.
  for (int i = 0; i < words; ++i) {
    const uint32_t left = row[i] >> 1 | (i > 0 ? row[i - 1] << 31 : 0);
    const uint32_t right = row[i] << 1 | (i + 1 < words ? row[i + 1] >> 31 : 0);
    result[i] = combine(combine(row[i], left), right);
  }
}

}  // namespace

// Each plane has a spare row, and each row at least one spare pixel, so smearing has room to the
// right and below; to the left and above it is cut off. A solid glyph of 5 by 5 pixels smears to 6
// by 6 and thins to 3 by 3.
STPM_TEMPLATE::STPM_TEMPLATE(const PIXELS& glyph, std::size_t extra)
    : extra_area(extra),
      width_(glyph.x_size()),
      height_(glyph.y_size()),
      row_words_(width_ / 32 + 1),
      words_(static_cast<std::size_t>(3 * (height_ + 1)) * row_words_) {
  for (int y = 0; y < height_; ++y) {
    uint32_t* pixels = row(ink, y);
    for (int i = 0; i < (width_ + 31) / 32; ++i) pixels[i] = row_word(glyph.image_data(0, y), i);
    // Clears what lies beyond the width before ink is counted: for a width of 40 the mask keeps
    // the 8 highest bits of word 1, for 32 it clears that word.
    pixels[width_ / 32] &= ~(~0U >> (width_ % 32));
    for (int i = 0; i < row_words_; ++i) ink_count_ += std::popcount(pixels[i]);
  }
  std::vector<uint32_t> spread(row_words_), core(row_words_);
  for (int y = 0; y < height_; ++y) {
    combine_with_neighbours(row(ink, y), row_words_, spread.data(), std::bit_or<uint32_t>());
    combine_with_neighbours(row(ink, y), row_words_, core.data(), std::bit_and<uint32_t>());
    for (int near = std::max(y - 1, 0); near <= y + 1; ++near) {
      const bool is_inner = near > 0 && near < height_ - 1;
      for (int i = 0; i < row_words_; ++i) {
        row(smeared, near)[i] |= spread[i];
        // A row is first reached from the one above it and is set then; the next two passes only
        // narrow it. The glyph's first and last rows have paper on one side and are left out.
        if (is_inner) row(thinned, near)[i] = near == y + 1 ? core[i] : row(thinned, near)[i] & core[i];
      }
    }
  }
}

int STPM_TEMPLATE::pixels_beyond(Plane plane, const STPM_TEMPLATE& other, Plane cover) const {
  const int words = std::min(row_words_, other.row_words_);
  // Only the area common to both is compared. Sizes that differ by one pixel still lose no ink, as
  // the spare row and pixels take it in.
  const int rows = std::min(height_, other.height_) + 1;
  int count = 0;
  for (int y = 0; y < rows; ++y)
    for (int i = 0; i < words; ++i) count += std::popcount(row(plane, y)[i] & ~other.row(cover, y)[i]);
  return count;
}

bool STPM_TEMPLATE::has_size_of(const STPM_TEMPLATE& other) const {
  return std::abs(width_ - other.width_) <= 1 && std::abs(height_ - other.height_) <= 1;
}

bool STPM_TEMPLATE::matches(const STPM_TEMPLATE& learnt) const {
  constexpr int kLeastPercent = 87, kMostPercent = 115;
  if (!has_size_of(learnt) || learnt.ink_count_ == 0) return false;
  // The test for ink above guards this division. The percentage is cut, so 231 pixels against 200
  // give 115 and still pass.
  const int percent = 100 * ink_count_ / learnt.ink_count_;
  return kLeastPercent <= percent && percent <= kMostPercent && fits(learnt) && learnt.fits(*this);
}

uint32_t STPM_TEMPLATE::checksum() const {
  // The sum wraps at 32 bits and doesn't depend on the order of the bytes.
  uint32_t sum = 0;
  const auto add = [&](std::span<const std::byte> bytes) {
    for (const std::byte byte : bytes) sum += std::to_integer<uint32_t>(byte);
  };
  const TemplateNotes& notes = *this;
  add(std::as_bytes(std::span(&notes, 1)));
  add(std::as_bytes(std::span(words_)));
  add(std::as_bytes(std::span(extra_area)));
  return sum;
}

void STPM_TEMPLATE::dump(int parts) const {
  const auto print = [&](const char* title, int rows, int bytes, auto word_at) {
    std::printf("%s:\n", title);
    for (int y = 0; y < rows; ++y) {
      std::string digits;
      for (int x = 0; x < 8 * bytes; ++x) digits += (word_at(y, x / 32) >> (31 - x % 32) & 1) != 0 ? '1' : '0';
      std::printf("  %s\n", digits.c_str());
    }
    std::printf("\n");
  };
  const int bytes = width_ / 8 + 1;
  if (parts & 1) print("Template Data", height_, (width_ + 7) / 8, [&](int y, int i) { return row(ink, y)[i]; });
  if (parts & 2) print("Side-Matching Template Mask", height_ + 1, bytes, [](int, int) { return 0U; });
  // Printed inverted: a 1 is a pixel outside the smeared shape.
  if (parts & 4) print("Smeared Template", height_ + 1, bytes, [&](int y, int i) { return ~row(smeared, y)[i]; });
  if (parts & 8) print("Thinned Template", height_ - 1, bytes, [&](int y, int i) { return row(thinned, y)[i]; });
}

}  // namespace tevk
