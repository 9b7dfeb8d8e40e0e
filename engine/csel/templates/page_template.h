#pragma once
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

#include "host/image/image.h"

namespace tevk {

enum class TemplateKind : uint8_t { permanent = 1, page = 6 };

/// What is noted of a template beside its pixels.
struct TemplateNotes {
  uint16_t number = 0;  // 0: not stored
  uint16_t use_count = 0;
  char16_t code = 0;
  uint16_t top = 0;  // where the letter stood
  uint16_t left = 0;
  TemplateKind kind = TemplateKind::page;
  bool marked = false;
};

/// A letter as it stands on the page, with the pixels that one of its kind may cover and those that it must.
class STPM_TEMPLATE : public TemplateNotes {
 public:
  /// `extra` bytes are for who stores it.
  explicit STPM_TEMPLATE(const PIXELS& glyph, std::size_t extra = 0);

  /// Whether the letters differ by a pixel at their edges at most, and little in their ink.
  bool matches(const STPM_TEMPLATE& learnt) const;
  bool has_size_of(const STPM_TEMPLATE& other) const;
  /// Pixels that one of the letter's kind may not cover, and those that it must but doesn't.
  int stray_pixels(const STPM_TEMPLATE& kind) const { return pixels_beyond(ink, kind, smeared); }
  int missing_pixels(const STPM_TEMPLATE& kind) const { return kind.pixels_beyond(thinned, *this, ink); }

  std::size_t byte_count() const { return sizeof *this + words_.size() * sizeof words_[0] + extra_area.size(); }
  /// Of all its bytes.
  uint32_t checksum() const;
  /// Prints the parts whose bits are set, a digit to a pixel: 1 the letter, 2 a mask that stays empty, 4 what lies
  /// beyond the pixels that it may cover, 8 those that it must.
  void dump(int parts) const;

  std::vector<uint8_t> extra_area;

 private:
  enum Plane : uint8_t { ink, smeared, thinned };

  /// The words of a row, the leftmost pixel in the highest bit. There is a column and a row more than the letter has.
  const uint32_t* row(Plane plane, int y) const {
    return words_.data() + static_cast<std::ptrdiff_t>(plane * (height_ + 1) + y) * row_words_;
  }
  uint32_t* row(Plane plane, int y) { return const_cast<uint32_t*>(std::as_const(*this).row(plane, y)); }
  int pixels_beyond(Plane plane, const STPM_TEMPLATE& other, Plane cover) const;
  bool fits(const STPM_TEMPLATE& other) const { return stray_pixels(other) == 0 && missing_pixels(other) == 0; }

  int width_;
  int height_;
  int row_words_;
  int ink_count_ = 0;
  std::vector<uint32_t> words_;
};

}  // namespace tevk
