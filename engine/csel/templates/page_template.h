#pragma once
#include <cstdint>
#include <utility>
#include <vector>

#include "host/image/image.h"

namespace tevk {

/// A letter as it stands on the page, with the pixels that one of its kind may cover and those that it must.
class STPM_TEMPLATE {
 public:
  explicit STPM_TEMPLATE(const PIXELS& glyph);

  /// Whether the letters differ by a pixel at their edges at most, and little in their ink.
  bool matches(const STPM_TEMPLATE& learnt) const;
  std::size_t byte_count() const { return sizeof *this + words_.size() * sizeof words_[0]; }

 private:
  enum Plane : uint8_t { ink, smeared, thinned };

  /// The words of a row, the leftmost pixel in the highest bit. There is a column and a row more than the letter has.
  const uint32_t* row(Plane plane, int y) const {
    return words_.data() + static_cast<std::ptrdiff_t>(plane * (height_ + 1) + y) * row_words_;
  }
  uint32_t* row(Plane plane, int y) { return const_cast<uint32_t*>(std::as_const(*this).row(plane, y)); }
  bool fits(const STPM_TEMPLATE& other) const;

  int width_;
  int height_;
  int row_words_;
  int ink_count_ = 0;
  std::vector<uint32_t> words_;
};

}  // namespace tevk
