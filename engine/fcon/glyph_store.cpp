#include "engine/fcon/glyph_store.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <functional>
#include <list>

#include "engine/model/codes/engine_codes.h"
#include "host/image/bit_rows.h"

namespace tevk {
namespace {

/// A letter's ink, 64 pixels a word, the leftmost in the highest bit. White runs all around.
class Glyph {
 public:
  bool load(const CImage& image, const CPS_RECORD& letter);
  bool looks_like(const Glyph& known) const;

  int id = 0;

 private:
  using Rows = std::vector<uint64_t>;

  std::size_t place(int y, int word) const { return static_cast<std::size_t>(y + 1) * words_ + word; }
  template <class Merge>
  uint64_t merge_neighbours(int y, int word, Merge merge) const;
  bool fits(const Glyph& known) const;

  int width_ = 0;
  int height_ = 0;
  int words_ = 0;  // a row
  int black_pixels_ = 0;
  Rows ink_;
  Rows around_;  // ink and what touches it
  Rows core_;    // ink that touches no paper
};

/// Each pixel with the eight around it.
template <class Merge>
uint64_t Glyph::merge_neighbours(int y, int word, Merge merge) const {
  const auto of_column = [&](int i) -> uint64_t {
    if (i < 0 || i >= words_) return 0;
    return merge(merge(ink_[place(y - 1, i)], ink_[place(y, i)]), ink_[place(y + 1, i)]);
  };
  const uint64_t middle = of_column(word);
  return merge(merge(middle, middle << 1 | of_column(word + 1) >> 63), middle >> 1 | of_column(word - 1) << 63);
}

/// False for specks, for what is larger than letters, and at the image's right and lower sides.
bool Glyph::load(const CImage& image, const CPS_RECORD& letter) {
  constexpr int kLeastSide = 3;  // pixels
  constexpr int kMostWidth = 191;
  constexpr int kMostHeight = 127;
  width_ = letter.width;
  height_ = letter.height;
  if (std::min(width_, height_) < kLeastSide || width_ > kMostWidth || height_ > kMostHeight ||
      letter.left + width_ >= image.x_size() || letter.top + height_ >= image.y_size()) {
    return false;
  }
  // What touches the ink reaches a column and a row beyond it.
  words_ = width_ / 64 + 1;
  const std::size_t size = place(height_ + 2, 0);
  ink_.assign(size, 0);
  around_.resize(size);
  core_.resize(size);
  black_pixels_ = 0;
  for (int y = 0; y < height_; ++y) {
    for (int i = 0; 64 * i < width_; ++i) {
      const uint64_t pixels = row_pixels(image.row(letter.top + y), letter.left + 64 * i, letter.left + width_);
      ink_[place(y, i)] = pixels;
      black_pixels_ += std::popcount(pixels);
    }
  }
  for (int y = 0; y <= height_; ++y) {
    for (int i = 0; i < words_; ++i) {
      around_[place(y, i)] = merge_neighbours(y, i, std::bit_or<>());
      core_[place(y, i)] = merge_neighbours(y, i, std::bit_and<>());
    }
  }
  return true;
}

/// Whether all ink lies on or beside that of the other, and covers its core.
bool Glyph::fits(const Glyph& known) const {
  for (int y = 0; y < height_; ++y) {
    for (int i = 0; i < std::min(words_, known.words_); ++i) {
      const uint64_t ink = ink_[place(y, i)];
      const std::size_t there = known.place(y, i);
      if ((ink & ~known.around_[there]) != 0 || (known.core_[there] & ~ink) != 0) return false;
    }
  }
  return true;
}

bool Glyph::looks_like(const Glyph& known) const {
  constexpr int kLeastInk = 87;  // percent
  constexpr int kMostInk = 115;
  if (std::abs(width_ - known.width_) > 1 || std::abs(height_ - known.height_) > 1) return false;
  if (known.black_pixels_ == 0) return false;
  const int ink = black_pixels_ * 100 / known.black_pixels_;
  return ink >= kLeastInk && ink <= kMostInk && fits(known) && known.fits(*this);
}

}  // namespace

void setTemplIdx2CPS(const CImage& image, LETTER_STREAM& stream) {
  std::vector<std::list<Glyph>> glyphs_of_code(kEngineCodeCount);  // the one that was met last comes first
  Glyph glyph;
  for (CPS_RECORD& letter : stream.records) {
    if (!letter.is_letter() || !glyph.load(image, letter)) continue;
    std::list<Glyph>& glyphs = glyphs_of_code[letter.code];
    const auto known = std::ranges::find_if(glyphs, [&](const Glyph& other) { return glyph.looks_like(other); });
    if (known != glyphs.end()) {
      glyphs.splice(glyphs.begin(), glyphs, known);
    } else {
      ++glyph.id;
      glyphs.push_front(glyph);
    }
    letter.template_id = glyphs.front().id;
  }
}

}  // namespace tevk
