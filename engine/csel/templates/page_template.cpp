#include "engine/csel/templates/page_template.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <functional>

#include "host/image/bit_rows.h"

namespace tevk {
namespace {

/// Combines each pixel of a row with its neighbours to both sides; paper lies beyond the ends.
template <class Combine>
void combine_with_neighbours(const uint32_t* row, int words, uint32_t* result, Combine combine) {
  for (int i = 0; i < words; ++i) {
    const uint32_t left = row[i] >> 1 | (i > 0 ? row[i - 1] << 31 : 0);
    const uint32_t right = row[i] << 1 | (i + 1 < words ? row[i + 1] >> 31 : 0);
    result[i] = combine(combine(row[i], left), right);
  }
}

}  // namespace

STPM_TEMPLATE::STPM_TEMPLATE(const PIXELS& glyph)
    : width_(glyph.x_size()),
      height_(glyph.y_size()),
      row_words_(width_ / 32 + 1),
      words_(static_cast<std::size_t>(3 * (height_ + 1)) * row_words_) {
  for (int y = 0; y < height_; ++y) {
    uint32_t* pixels = row(ink, y);
    for (int i = 0; i < (width_ + 31) / 32; ++i) pixels[i] = row_word(glyph.image_data(0, y), i);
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
        if (is_inner) row(thinned, near)[i] = near == y + 1 ? core[i] : row(thinned, near)[i] & core[i];
      }
    }
  }
}

/// It covers no more than the other's kind may, and all that it must.
bool STPM_TEMPLATE::fits(const STPM_TEMPLATE& other) const {
  const int words = std::min(row_words_, other.row_words_);
  const int rows = std::min(height_, other.height_) + 1;
  for (int y = 0; y < rows; ++y) {
    const uint32_t* own = row(ink, y);
    const uint32_t* most = other.row(smeared, y);
    const uint32_t* least = other.row(thinned, y);
    for (int i = 0; i < words; ++i)
      if ((own[i] & ~most[i]) != 0 || (least[i] & ~own[i]) != 0) return false;
  }
  return true;
}

bool STPM_TEMPLATE::matches(const STPM_TEMPLATE& learnt) const {
  constexpr int kLeastPercent = 87, kMostPercent = 115;
  if (std::abs(width_ - learnt.width_) > 1 || std::abs(height_ - learnt.height_) > 1) return false;
  if (learnt.ink_count_ == 0) return false;
  const int percent = 100 * ink_count_ / learnt.ink_count_;
  return kLeastPercent <= percent && percent <= kMostPercent && fits(learnt) && learnt.fits(*this);
}

}  // namespace tevk
